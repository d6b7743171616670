/*
 * Checks the profile form with a mocked authApi and a stored user named Ann: which edits survive a
 * change of the profile, and what a save sends.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getAvatarUrl, getNickname, replaceUserInfo, saveUserInfo } from '@/session/userInfo'
import { authApi } from '@/api/auth'
import { useProfileForm } from './useProfileForm'

vi.mock('@/api/auth')
const api = vi.mocked(authApi)

beforeEach(() => {
  vi.resetAllMocks()
  // setPicture creates and revokes object URLs, which these stand in for.
  Object.assign(URL, { createObjectURL: () => 'blob:1', revokeObjectURL: () => {} })
  replaceUserInfo({ id: 1, nickname: 'Ann' })
})
/**
 * The form registers a cleanup with onScopeDispose, so it is created inside a scope.
 */
const openForm = () => effectScope().run(useProfileForm)!

test('a name follows the profile until the user changes it', () => {
  const form = openForm()
  saveUserInfo({ nickname: 'Anna' })
  expect(form.nickname.value).toBe('Anna')
  form.nickname.value = 'Ann Lee'
  saveUserInfo({ nickname: 'Anne', email: 'ann@x.io' })
  expect(form.nickname.value).toBe('Ann Lee')
  // Names are compared after trimming, so ' Anne ' equals the saved 'Anne'.
  form.nickname.value = ' Anne '
  expect(form.isChanged()).toBe(false)
})

test('only what has changed is sent, and a picture that has arrived is not sent again', async () => {
  const form = openForm()
  form.setPicture(new Blob(['picture']))
  api.uploadAvatar.mockResolvedValue('https://x.io/1.png')
  // The first save fails after the upload has succeeded, so the form keeps the picture's address
  // and the second save sends that without uploading again.
  api.updateMe.mockRejectedValueOnce(new Error('lost')).mockResolvedValue({ code: 0, data: null })
  await expect(form.save()).rejects.toThrow('lost')
  expect(form.isChanged()).toBe(true)

  await form.save()
  expect(api.uploadAvatar).toHaveBeenCalledOnce()
  expect(api.updateMe).toHaveBeenLastCalledWith({ avatar_url: 'https://x.io/1.png' })
  expect([getNickname(), getAvatarUrl(), form.isChanged()]).toEqual(['Ann', 'https://x.io/1.png', false])
})
