import { useWeexConnection, type WeexAccount } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { showFailure } from '@/api/failure'
import { confirm, toast } from '@/platform/dialogs'

const weex = useWeexConnection()

export const confirmUnlinking = () =>
  confirm({
    title: 'mine_index_pages_text80',
    content: 'mine_index_pages_text81',
    confirmText: 'mine_index_pages_text82',
    danger: true,
  })

export async function unlinkWeexAccount({ id }: WeexAccount): Promise<void> {
  try {
    await exchangeApi.removeAccount(id)
  } catch (error) {
    // The answer may have got lost after the service had done it.
    const left = await weex.load({ force: true }).catch(() => null)
    if (!left || left.some((account) => account.id === id)) return showFailure(error)
  }
  weex.noteChange(weex.accounts?.filter((account) => account.id !== id))
  toast('mine_index_pages_text83', { icon: 'success' })
}
