import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { useLogin } from '@/account/login'
import { getNickname } from '@/session/userInfo'
import { authApi } from '@/api/auth'

interface Picture {
  file: Blob
  /** Shows the file. */
  url: string
  /** Its address at the service, once it is uploaded. */
  address?: string
}

/**
 * The nickname and the picture while the user changes them. Untouched fields follow the profile; changed ones stay.
 */
export function useProfileForm() {
  const login = useLogin()
  const typed = ref<string | null>(null)
  const nickname = computed({
    get: () => typed.value ?? getNickname(),
    set: (text) => (typed.value = text),
  })

  const picture = shallowRef<Picture | null>(null)
  function setPicture(file: Blob | null) {
    if (picture.value) URL.revokeObjectURL(picture.value.url)
    picture.value = file && { file, url: URL.createObjectURL(file) }
  }
  onScopeDispose(() => setPicture(null))

  const isChanged = () => picture.value !== null || nickname.value.trim() !== getNickname()

  async function save(): Promise<void> {
    const changes: { nickname?: string; avatar_url?: string } = {}
    if (nickname.value.trim() !== getNickname()) changes.nickname = nickname.value.trim()
    // If only the rest has failed, the picture needn't be sent again.
    if (picture.value)
      changes.avatar_url = picture.value.address ??= await authApi.uploadAvatar(picture.value.file)
    await login.changeProfile(changes, () => authApi.updateMe(changes))
    typed.value = null
    setPicture(null)
  }

  return { nickname, picture, setPicture, isChanged, save }
}
