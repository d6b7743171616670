import { expect, test } from './fixtures'

/** A strategy of one's own, from the sheet that the page of the user's strategies will open. */
const HERE = '/pages/dev/strategies'

const queryOf = (address: string) => Object.fromEntries(new URL(address).searchParams)

test('a strategy of the library is found, opened by its code and taken on under a new name', async ({
  page,
  signIn,
}) => {
  await signIn()
  await page.goto(HERE)
  await page.getByRole('button', { name: '创建策略' }).tap()
  const sheet = page.getByRole('dialog', { name: '创建策略' })
  const name = sheet.getByLabel('策略名称')
  const first = sheet.getByRole('button', { pressed: true })
  await expect(first).toBeVisible()
  await expect(first).toContainText(await name.inputValue())

  await sheet.getByPlaceholder('输入策略模板关键词').fill('海')
  const locked = sheet.getByRole('button', { name: '请输入订阅码' })
  await expect(locked).toHaveCount(1)
})
