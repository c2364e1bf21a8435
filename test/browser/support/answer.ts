import type { Page } from '@playwright/test'

/** "late": the answer comes when the test lets it. */
export type How = 'lost' | 'a code 502' | 'late'

/** The server does what the next request to this path asks for, and then its answer is lost or late. */
export async function spoilAnswer(page: Page, path: string, how: How) {
  let release = () => {}
  const released = new Promise<void>((resolve) => { release = resolve })
  await page.route(`**/api/${path}`, async (route) => {
    const response = await route.fetch()
    if (how === 'late') await released
    if (how === 'a code 502') await route.fulfill({ json: { code: 502, msg: 'Bad gateway', data: null } })
    else if (how === 'lost') await route.fulfill({ status: 502, body: '<html>Bad gateway</html>' })
    else await route.fulfill({ response }).catch(() => {})
  }, { times: 1 })
  return release
}
