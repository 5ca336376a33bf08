import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { endFading, prepareUser, today } from './signIn'

/** Pages whose accessibility no other browser test checks. */
const PAGES = ['/notes?seg=finance', '/goals?seg=habits', '/groups', '/workout', '/assessment', '/membership/credits']

test('the pages of all features have no serious accessibility violations @phone', async ({ page }) => {
  test.slow() // axe reads every element of many pages
  const user = await prepareUser(page)
  await user.post('/habits', { name: '沿江慢跑' })
  const goal = await user.post('/goals', { title: '读完十二本书' })
  await user.post('/groups', { name: '周末爬山', type: 'free' })
  await user.post('/finance/records', { type: 'expense', amount: 18, category: '餐饮', date: today() })
  await page.goto('/profile')
  await endFading(page)
  const found: string[] = []
  const look = async (place: string) => {
    const axe = new AxeBuilder({ page }).exclude('[data-page][inert]').withTags(['wcag2a', 'wcag2aa'])
    const { violations } = await axe.disableRules('meta-viewport').analyze()
    for (const { id, impact, nodes } of violations)
      if (impact === 'serious' || impact === 'critical') found.push(`${place} ${id}: ${nodes[0]!.html}`)
  }
  for (const path of PAGES) {
    // Navigates within the app: a reload for each page would take most of the time.
    await page.evaluate((next) => history.pushState(null, '', next), path)
    await expect(page.locator('[data-page]:not([inert]) h1, [data-page]:not([inert]) h2').first()).toBeVisible()
    await look(path)
  }
  const opened = [
    ['/goals?seg=habits', '灵感', 'dialog'],
    [`/goal-detail?id=${goal.id}`, '更多操作', 'menu'],
  ] as const
  for (const [path, name, role] of opened) {
    await page.evaluate((next) => history.pushState(null, '', next), path)
    await page.getByRole('button', { name, exact: true }).click()
    await expect(page.getByRole(role)).toBeVisible()
    await look(`${path} ${name}`)
    await page.keyboard.press('Escape')
    await expect(page.getByRole(role)).toBeHidden()
  }
  expect(found).toEqual([])
})

/** Browsers don't wrap a long word by default, so it can make a page too wide. */
const LONG = 'Donaudampfschifffahrtselektrizitaetenhauptbetriebswerkbauunterbeamtengesellschaft'

test('long names in the largest font size do not make any page wider than its window @phone', async ({ page }) => {
  const user = await prepareUser(page)
  const name = (length: number) => LONG.slice(0, length)
  const [goal, thrown] = await Promise.all([
    user.post('/goals', { title: name(60), category: name(20), keyResults: [{ text: name(80) }] }),
    user.post('/goals', { title: name(60) }),
    user.post('/finance/records', { type: 'expense', amount: 123456789.99, category: name(20), date: today() }),
    user.post('/mcp-servers', { name: name(30), url: `https://example.com/${LONG}`, authType: 'none' }),
    user.post('/user-skills', { name: name(40), description: LONG, whenToUse: LONG, body: LONG }),
    user.post('/workout/plans', {
      title: name(40),
      category: name(20),
      steps: [{ title: name(30), type: 'time', durationSeconds: 60 }],
    }),
  ])
  const [diary] = await Promise.all([
    user.post('/diaries', { content: LONG, date: today(), tags: [name(20)], relatedGoalIds: [goal.id] }),
    user.delete(`/goals/${thrown.id}`),
    user.post('/todos', { title: name(80), date: today(), time: '09:30', endTime: '10:30', goalId: goal.id }),
    user.post('/groups', { name: name(30), type: 'goal', goalId: goal.id }),
  ])
  await page.addInitScript(() =>
    localStorage.setItem('velmorine:font-scale', '{"state":{"fontScale":"xlarge"},"version":0}'),
  )
  await page.goto('/profile')
  await expect(page.locator('html')).toHaveAttribute('data-font-scale', 'xlarge')

  const tooWide: string[] = []
  for (const path of [
    '/trash',
    '/goals?seg=goals',
    '/goals?seg=todos',
    `/goal-detail?id=${goal.id}`,
    '/groups',
    '/workout',
    `/diary-detail?id=${diary.id}`,
    '/notes?seg=finance',
    '/p/skill-packs',
    '/p/mcp',
  ]) {
    await page.evaluate((next) => history.pushState(null, '', next), path)
    const shown = page.locator('[data-page]:not([inert])')
    await expect(shown.getByText(name(12)).filter({ visible: true }).first()).toBeVisible()
    for (const what of await shown.last().evaluate(findTooWide)) tooWide.push(`${path} ${what}`)
  }
  expect(tooWide).toEqual([])

  // On the narrowest phones, the title must not reach under the three buttons.
  await page.setViewportSize({ width: 320, height: 640 })
  await page.evaluate(() => history.pushState(null, '', '/diaries'))
  const title = await page.getByRole('heading', { name: '日记', level: 1 }).boundingBox()
  const firstButton = await page.getByRole('button', { name: '日记设置' }).boundingBox()
  expect(title!.x + title!.width).toBeLessThanOrEqual(firstButton!.x)
})

/**
 * Finds pages that scroll sideways, and controls beyond the edge of the window. Rows of chips may scroll, and texts may
 * be cut off with dots.
 */
function findTooWide(page: HTMLElement): string[] {
  const all = [...page.querySelectorAll<HTMLElement>('*')].filter(
    (each) => each.checkVisibility() && !each.closest('[inert]'),
  )
  const scrolls = (each: Element) => /auto|scroll/.test(getComputedStyle(each).overflowX)
  const mayEnd = (each: Element | null): boolean =>
    !!each &&
    each !== page &&
    (scrolls(each) || getComputedStyle(each).textOverflow === 'ellipsis' || mayEnd(each.parentElement))
  return all.flatMap((each) => {
    const isPage = scrolls(each) && each.clientHeight > 300
    if (isPage && each.scrollWidth > each.clientWidth + 1) return `scrolls sideways: ${each.scrollWidth} px`
    const { right, width } = each.getBoundingClientRect()
    const isOutside = each.matches('a,button,input') && width > 1 && right > innerWidth + 1
    return isOutside && !mayEnd(each) ? `${each.ariaLabel ?? each.textContent} ends at ${Math.round(right)} px` : []
  })
}
