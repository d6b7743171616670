import { useWeexConnection, type WeexAccount } from '@/account/weexConnection'
import { exchangeApi } from '@/api/exchange'
import { showFailure } from '@/api/failure'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { describeStakes, stakesAtWeex } from './stakes'

const weex = useWeexConnection()

/** The question names what runs and what is open on the account. */
export async function confirmUnlinking(): Promise<boolean> {
  const stakes = await describeStakes(stakesAtWeex())
  return confirm({
    title: 'mine_index_pages_text80',
    content: [stakes, $tr('mine_index_pages_text81')].filter(Boolean).join('\n\n'),
    confirmText: 'mine_index_pages_text82',
    danger: true,
  })
}

export async function unlinkWeexAccount({ id }: WeexAccount): Promise<void> {
  try {
    await exchangeApi.removeAccount(id)
  } catch (error) {
    // The service may have done it, and only the answer was lost.
    const left = await weex.load({ force: true }).catch(() => null)
    if (!left || left.some((account) => account.id === id)) return showFailure(error)
  }
  weex.noteChange(weex.accounts?.filter((account) => account.id !== id))
  toast('mine_index_pages_text83', { icon: 'success' })
}
