import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { feedbackApi } from './feedbackApi'
import { FeedbackForm } from './FeedbackForm'

const uploadImage = vi.fn(async ({ name }: File) => ({ id: name, url: `/${name}` }))
vi.mock('@/services/uploads/useMediaUpload', () => ({ useMediaUpload: () => ({ uploadImage }) }))

const pick = (...names: string[]) =>
  fireEvent.change(screen.getByLabelText('选择截图'), { target: { files: names.map((name) => new File([], name)) } })
const shots = () => screen.getAllByAltText(/^截图/).map((image) => image.getAttribute('src'))

test('at most four screenshots are accepted, and a draft is kept when the page is closed or sending fails', async () => {
  appLogger.enableConsoleLog = false
  const send = vi
    .spyOn(feedbackApi, 'send')
    .mockRejectedValueOnce(new Error('断了'))
    .mockResolvedValue({} as never)
  const { unmount } = render(<FeedbackForm />)
  fireEvent.change(screen.getByLabelText(/^联系方式/), { target: { value: 'a@b.cn' } })
  unmount()
  render(<FeedbackForm />)
  expect(screen.getByLabelText<HTMLInputElement>(/^联系方式/).value).toBe('a@b.cn')
  const field = screen.getByPlaceholderText<HTMLTextAreaElement>('请描述你遇到的问题或建议…')
  const button = () => screen.getByRole<HTMLButtonElement>('button', { name: '提交反馈' })
  const submit = () => fireEvent.click(button())
  fireEvent.change(field, { target: { value: '四个字啊  ' } })
  submit()
  expect(send).not.toHaveBeenCalled()

  pick('1', '2', '3')
  expect(button().disabled).toBe(true)
  await waitFor(() => expect(shots()).toHaveLength(3))
  pick('4', '5', '6')
  await waitFor(() => expect(shots()).toEqual(['/1', '/2', '/3', '/4']))
  fireEvent.change(field, { target: { value: ' 日记打不开了 ' } })
  await waitFor(() => expect(button().disabled).toBe(false))
  submit()
  // The form is disabled, because text typed now would be lost when the form is cleared.
  expect(field.closest('fieldset')?.disabled).toBe(true)
  await waitFor(() => expect(send).toHaveBeenCalledTimes(1))
  await waitFor(() => expect(button().disabled).toBe(false))
  expect([field.value, shots().length]).toEqual([' 日记打不开了 ', 4])
  submit()
  await waitFor(() => expect(field.value).toBe(''))
  expect(send).toHaveBeenLastCalledWith(
    expect.objectContaining({ type: 'bug', content: '日记打不开了', imageFileIds: ['1', '2', '3', '4'] }),
  )
  // Waits until the request has ended, so that it doesn't affect other tests.
  await waitFor(() => expect(button().disabled).toBe(false))
})
