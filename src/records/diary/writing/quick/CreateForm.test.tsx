import { act, fireEvent, render, screen } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { TagsApi } from '@/services/TagsApi'
import { createTestServer } from '../../../../../server/testServer'
import { CreateForm } from './CreateForm'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', (url: string, init?: RequestInit) => server.fetch(url, init))
  const { token } = await server.signIn()
  apiClient.setToken(token)
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

const type = (label: string, value: string) => fireEvent.change(screen.getByLabelText(label), { target: { value } })

test('a record has the place that was set last, and can be submitted once it has text', async () => {
  const geolocation = {
    getCurrentPosition: (found: PositionCallback) =>
      found({ coords: { latitude: 31.23, longitude: 121.47, accuracy: 9 } } as GeolocationPosition),
  }
  Object.defineProperty(navigator, 'geolocation', { configurable: true, value: geolocation })
  const answer = { address: '上海市外滩', pois: [] }
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) =>
    url.includes('/geocode/') ? Response.json(answer) : server.fetch(url, init),
  )
  const onSubmit = vi.fn()
  render(<CreateForm onSubmit={onSubmit} onCancel={vi.fn()} />)
  type('此刻的想法', '  ')
  expect(screen.getByRole('button', { name: '发布' })).toHaveProperty('disabled', true)
  type('此刻的想法', '江边起雾')
  fireEvent.click(screen.getByRole('button', { name: '平静' }))
  fireEvent.click(screen.getByRole('button', { name: '获取位置' }))
  await screen.findByDisplayValue('上海市外滩')
  const submit = () => fireEvent.click(screen.getByRole('button', { name: '发布' }))
  submit()
  const record = { content: '江边起雾', mood: '平静', tags: [], images: [] }
  const coordinates = { latitude: 31.23, longitude: 121.47 }
  expect(onSubmit).toHaveBeenLastCalledWith({ ...record, location: '上海市外滩', coordinates })
  type('位置', '家')
  submit()
  expect(onSubmit).toHaveBeenLastCalledWith({ ...record, location: '家', coordinates: undefined })
})

test('only the suggestions for the current text are shown, and eight of the other tags are offered', async () => {
  for (let at = 1; at <= 9; at++) await TagsApi.create({ name: `标签${at}` })
  const answers: ((names: string[]) => void)[] = []
  vi.spyOn(TagsApi, 'suggest').mockImplementation(
    () => new Promise((resolve) => answers.push((suggested) => resolve({ suggested } as never))),
  )
  render(<CreateForm onCancel={vi.fn()} />)
  expect(await screen.findByText('标签8')).toBeTruthy()
  expect(screen.queryByText('标签9')).toBeNull()
  fireEvent.click(screen.getByText('标签1'))
  expect(screen.getByText('标签9')).toBeTruthy()

  type('此刻的想法', '一二三四五六七八九十')
  expect(answers).toHaveLength(0)
  type('此刻的想法', '一二三四五六七八九十一')
  type('此刻的想法', '一二三四五六七八九十一二')
  await act(async () => answers[1]!(['新的', '标签1']))
  await act(async () => answers[0]!(['旧的']))
  expect([screen.queryByText('新的') !== null, screen.queryByText('旧的')]).toEqual([true, null])
})
