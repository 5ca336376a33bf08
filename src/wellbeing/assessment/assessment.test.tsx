/*
 * Runs the whole assessment page against a test server, with `fetch` replaced so that each request
 * is noted and then passed on. Before each test a user signs in and the token is handed to the API
 * client; afterwards the server and the mocks are reset. The tests cover the life of the answers,
 * the escaping of the type and the limits of the colours.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { createTestServer } from '../../../server/testServer'
import { severityColor } from './AssessmentResultView'
import { PsychologicalAssessmentPage } from './PsychologicalAssessmentPage'

const server = createTestServer()
/**
 * Shared by all tests in the file, so it has to be cleared after each one.
 */
const asked = vi.fn<(address: string) => void>()

beforeEach(async () => {
  const { token, user } = await server.signIn()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => {
    // The base address only serves to parse relative addresses. The query is dropped, leaving
    // entries such as `GET /api/...`.
    asked(`${init.method ?? 'GET'} ${new URL(address, 'http://a').pathname}`)
    return server.fetch(address, init)
  })
})
afterEach(() => {
  server.dispose()
  asked.mockClear()
  vi.restoreAllMocks()
})

const open = (search: string) => {
  // The address must be set before rendering, because the page reads the type from it.
  history.replaceState(null, '', `/assessment${search}`)
  return render(<PsychologicalAssessmentPage />)
}
const choose = async (name: string) => fireEvent.click(await screen.findByRole('radio', { name }))
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

test('answers survive going back, a reload, leaving before the result and a failed submission, and are never logged', async () => {
  const log = vi.spyOn(appLogger, 'error').mockReturnValue(undefined)
  const page = open('?type=gad7')
  for (let question = 1; question <= 7; question++) {
    await screen.findAllByText(`第 ${question} 题，共 7 题`)
    // Going back and forward again must lead to the same, still unanswered question, whose button
    // is checked to be disabled below.
    if (question > 1) fireEvent.click(button('上一题'))
    if (question > 1) fireEvent.click(button('下一题'))
    const next = button(question < 7 ? '下一题' : '提交评估')
    expect(next.disabled).toBe(true)
    await choose('几乎每天')
    if (question < 7) fireEvent.click(next)
  }
  // The user leaves the page before the result arrives.
  server.fail({ path: '/psychological/assessment', method: 'POST', delay: 30, times: 1 })
  fireEvent.click(button('提交评估'))
  page.unmount()
  // Waits well beyond the delay of 30 ms, so that the reply arrives after the page is gone.
  await new Promise((resolve) => setTimeout(resolve, 90))
  // The submit button is there at once only because all seven answers are still in the draft,
  // which opens the last question.
  open('?type=gad7')
  server.fail({ path: '/psychological/assessment', method: 'POST', status: 500, times: 2 })
  fireEvent.click(await screen.findByRole('button', { name: '提交评估' }))
  await screen.findByRole('button', { name: '提交中...' })
  // The button regains its label after the failure, and the second click works without choosing
  // anything again.
  fireEvent.click(await screen.findByRole('button', { name: '提交评估' }))
  expect((await screen.findByText('重度')).className).toContain('text-destructive')
  expect(log).toHaveBeenCalledWith('[Assessment] Failed to submit assessment', expect.anything())
  expect(JSON.stringify(log.mock.calls)).not.toContain('gad7-1')
})

test('a type from the address cannot reach another endpoint', async () => {
  vi.spyOn(appLogger, 'error').mockReturnValue(undefined)
  open('?type=../relaxation-sessions')
  await screen.findByText('题目加载失败')
  expect(screen.getAllByRole('heading', { name: '心理评估' }).length).toBe(1)
  // The slash is escaped, so the whole type remains one path segment.
  expect(asked.mock.calls.flat()).toEqual(['GET /api/psychological/assessment/..%2Frelaxation-sessions'])
})

test('the colour depends on the score', () => {
  const colors = [4, 5, 9, 10, 14, 15].map(severityColor)
  // Replaces each colour with the position where it first appears. Scores 5 and 9 both give 1, so
  // the list proves four different colours as well as their limits.
  expect(colors.map((color) => colors.indexOf(color))).toEqual([0, 1, 1, 3, 3, 5])
})
