import { expect, test } from './fixtures'

test('a user joins one activity, then all, reads why one was refused, and claims the rewards', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto('/pages/index/index')
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  const dialog = (name: string) => page.getByRole('dialog', { name })

  await press('立即报名')
  const notice = page.getByRole('alertdialog', { name: '报名成功' })
  await notice.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('article').filter({ hasText: '首次启动礼' })).toContainText('已报名')

  await press('一键报名')
  const refused = dialog('报名成功').getByRole('listitem').filter({ hasText: '老用户回馈' })
  await refused.getByRole('button').tap()
  await expect(page.getByRole('alertdialog', { name: '报名失败' })).toContainText('注册时间不足 180 天')
  await press('确定')
  await press('我知道了')

  await press('一键领取')
  await expect(dialog('奖励领取成功').getByRole('listitem')).toHaveText([/抵扣金.*10 USDT/, /赠金.*25 USDT/])
  await press('我知道了')
  await press('一键领取')
  await expect(page.getByText('暂无可领取奖励')).toBeVisible()
})
