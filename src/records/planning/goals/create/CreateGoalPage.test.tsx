import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { saveAuthSession } from '@/auth/sessionRecord'
import { clearAllChatDrafts } from '@/chat/engine/drafts/chatDrafts'
import { appRouter } from '@/core/navigation/appRouter'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { CreateGoalPage } from './CreateGoalPage'

function signOut() {
  clearAllChatDrafts()
  clearAtSessionEnd('traces')
}

test('Enter moves to the next field of a new goal, and only the button creates it', async () => {
  const create = vi.spyOn(GoalsApi, 'create').mockRejectedValue(new Error('500'))
  signOut()
  render(<CreateGoalPage />)
  const write = (label: string, text: string) => {
    const field = screen.getByLabelText(label)
    fireEvent.change(field, { target: { value: text } })
    fireEvent.keyDown(field, { key: 'Enter' })
  }
  write('目标标题', '学会摄影')
  expect(document.activeElement).toBe(screen.getByLabelText('目标描述'))
  write('关键成果 1', '拍十张')
  expect(document.activeElement).toBe(screen.getByLabelText('关键成果 2'))
  write('关键成果 1', '拍二十张')
  write('关键成果 2', '')
  expect(screen.queryByLabelText('关键成果 3')).toBeNull()
  expect(create).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: '创建目标' }))
  await vi.waitFor(() => expect(create).toHaveBeenCalledOnce())
})

test('an unfinished goal is kept when its page is closed, and is created once however often it is saved', async () => {
  let answer!: (goal: Goal) => void
  const made = new Promise<Goal>((resolve) => (answer = resolve))
  const create = vi.spyOn(GoalsApi, 'create').mockRejectedValueOnce(new Error('断了')).mockReturnValue(made)
  const update = vi.spyOn(GoalsApi, 'update').mockResolvedValue({ id: 'g', title: '学会摄影' } as Goal)
  signOut()
  const title = () => screen.getByLabelText<HTMLInputElement>('目标标题')
  const isOnItsWay = () => title().closest('fieldset')!.disabled
  const save = () => fireEvent.click(screen.getByRole('button', { name: '创建目标' }))
  const first = render(<CreateGoalPage />)
  fireEvent.change(title(), { target: { value: '学会摄影' } })
  save()
  await vi.waitFor(() => expect(isOnItsWay()).toBe(false))
  first.unmount()

  const second = render(<CreateGoalPage />)
  expect(title().value).toBe('学会摄影')
  save()
  second.unmount()
  render(<CreateGoalPage />)
  // The form stays disabled while the goal is being saved, even if the page was left and opened again. Otherwise new
  // input would be lost.
  expect(isOnItsWay()).toBe(true)
  await act(async () => answer({ id: 'g', title: '学会摄影' } as Goal))
  await vi.waitFor(() => expect(title().value).toBe(''))
  const ids = create.mock.calls.slice(-2).map(([goal]) => (goal as { clientId?: string }).clientId)
  expect(ids).toEqual([expect.any(String), ids[0]])
  expect(update).toHaveBeenCalledOnce()
})

test('a page that is reloaded while its goal is being created does not create a second one, corrected or not', async () => {
  const create = vi.spyOn(GoalsApi, 'create').mockReturnValue(new Promise(() => undefined))
  const update = vi.spyOn(GoalsApi, 'update').mockReturnValue(new Promise(() => undefined))
  signOut()
  const write = (title: string) => fireEvent.change(screen.getByLabelText('目标标题'), { target: { value: title } })
  const save = (title: string) => {
    write(title)
    fireEvent.click(screen.getByRole('button', { name: '创建目标' }))
    return (create.mock.lastCall![0] as { clientId?: string }).clientId
  }
  const loadAnew = () => {
    cleanup()
    // A reload removes everything from memory.
    clearAtSessionEnd('traces')
    render(<CreateGoalPage />)
  }
  render(<CreateGoalPage />)
  const first = save('学会滑学')
  loadAnew()
  create.mockResolvedValueOnce({ id: 'g' } as Goal)
  expect(save('学会滑雪')).toBe(first)
  await vi.waitFor(() => expect(update).toHaveBeenCalledWith('g', expect.objectContaining({ title: '学会滑雪' })))

  // When the user has emptied the form, the next input is for another goal. It must not overwrite the first one.
  loadAnew()
  write('')
  const second = save('学会划船')
  expect(second).not.toBe(first)

  loadAnew()
  // After a navigation, a changed text is a new goal, not a correction of the last one.
  appRouter.push('/')
  expect(save('学会划艇')).not.toBe(second)
})

test('an unfinished goal is kept for its owner when the session expires, and for nobody after a sign-out', () => {
  const signIn = (id: string) => saveAuthSession('token', { id, username: id })
  const shownAfter = (ending: () => void, id: string) => {
    ending()
    signIn(id)
    const page = render(<CreateGoalPage />)
    const { value } = screen.getByLabelText<HTMLInputElement>('目标标题')
    page.unmount()
    return value
  }
  signIn('ann')
  const page = render(<CreateGoalPage />)
  fireEvent.change(screen.getByLabelText('目标标题'), { target: { value: '学会潜水' } })
  page.unmount()
  const runOut = () => clearAtSessionEnd('traces')
  expect([shownAfter(runOut, 'bob'), shownAfter(runOut, 'ann'), shownAfter(signOut, 'ann')]).toEqual([
    '',
    '学会潜水',
    '',
  ])
})
