import { expect, test, type Page } from '@playwright/test'
import { signIn } from './signIn'

const FORM = `<form action='https://stranger.example/x'><input type='password'></form>`
const edges = (count: number) =>
  Array.from({ length: count }, (_, index) => `N${index % 30}-->N${(index * 7 + 3) % 30}`).join('\n')

const DIAGRAMS = {
  label: `graph TD\nA["${FORM}密码"] --> B[好]`,
  settings: `%%{init: {"htmlLabels": true, "flowchart": {"htmlLabels": true}}}%%\ngraph TD\nA["${FORM}密码"] --> B`,
  large: `graph TD\n${edges(70)}`,
}

async function showDiagrams(page: Page): Promise<void> {
  await page.route('**/api/ai/chat-history?*', (route) => {
    const messages = Object.entries(DIAGRAMS).map(([id, code], index) => ({
      id,
      role: 'assistant',
      content: `\`\`\`mermaid\n${code}\n\`\`\``,
      createdAt: new Date(Date.now() - 3_600_000 + index * 60_000).toISOString(),
    }))
    return route.fulfill({ json: { messages, hasMore: false } })
  })
  await signIn(page)
}

test('a diagram cannot put a form into the page, and a large one is drawn only on request @desktop', async ({
  page,
}) => {
  await showDiagrams(page)
  const diagram = (id: keyof typeof DIAGRAMS) => page.locator(`[data-message-id="${id}"]`).getByRole('group').first()
  for (const id of ['label', 'settings'] as const) {
    await expect(diagram(id)).toHaveAttribute('data-state', 'ready')
    await expect(diagram(id).locator('form, input')).toHaveCount(0)
  }
  await diagram('large').getByRole('button', { name: '画成图' }).click()
  await expect(diagram('large')).toHaveAttribute('data-state', 'ready')
})
