import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { Fragment, type ReactElement } from 'react'
import { toast } from 'sonner'
import { AccountSession } from '@/auth/AccountSession'
import { saveAuthSession } from '@/auth/sessionRecord'
import { FeedbackReasonSheet } from '@/chat/screen/actions/FeedbackReasonSheet'
import { MessageEditSheet } from '@/chat/screen/messages/menu/MessageEditSheet'
import { ForkVersionSheet } from '@/cloudtasks/files/ForkVersionSheet'
import { ProjectFormSheet } from '@/cloudtasks/projects/manage/ProjectFormSheet'
import { CustomQuickFunctionEditor } from '@/cloudtasks/quickMessages/CustomQuickFunctionEditor'
import { ScheduledTaskEditorSheet } from '@/cloudtasks/scheduled/ScheduledTaskEditorSheet'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { signInTo } from '@/core/session/testSession'
import { StarEditSheet } from '@/graph/detail/StarEditSheet'
import { MilestoneEditor } from '@/graph/track/MilestoneEditor'
import { CreateGroupSheet } from '@/groups/list/CreateGroupSheet'
import { GroupSettingsSheet } from '@/groups/manage/GroupSettingsSheet'
import { RewardItemDialog } from '@/growth/rewards/RewardItemDialog'
import { getGrowthTemplate } from '@/growth/template/growthTemplates'
import { FinanceEntryPage } from '@/plugins/finance/entry/FinanceEntryPage'
import { HabitEditorSheet } from '@/plugins/habits/editor/HabitEditorSheet'
import { SkillEditorSheet } from '@/plugins/skills/SkillEditorSheet'
import { TodoCreateForm } from '@/records/planning/todos/form/TodoCreateForm'
import { EditTodoDialog } from '@/records/planning/todos/sheets/EditTodoDialog'
import { HabitsApi } from '@/services/HabitsApi'
import { UserSkillsApi } from '@/services/UserSkillsApi'
import { DetailPane } from '@/shell/pane/DetailPane'
import { registerDetailPaneKind } from '@/shell/pane/detailPaneKinds'
import { useDetailPaneStore } from '@/shell/pane/detailPaneStore'
import { WorkspaceRecordEditor } from '@/workspace/records/WorkspaceRecordEditor'
import { createTestServer } from '../../server/testServer'

const server = createTestServer()
const OWN = '13700000001'
const OTHER = '13700000002'

beforeEach(() => {
  appLogger.enableConsoleLog = false
  vi.spyOn(UserSkillsApi, 'preview').mockResolvedValue({ content: '' })
})

async function signIn(phone: string) {
  const user = await signInTo(server, phone)
  saveAuthSession(apiClient.getToken()!, user)
}
/** Ends the session as the app does it: the login page then replaces the form. */
const expire = () => {
  new AccountSession().clearSession('expired')
  cleanup()
}

const leavePage = () => {
  appRouter.replace(window.location.pathname === '/habits' ? '/' : '/habits')
  cleanup()
}

const sheet = { onClose: () => undefined }
const done = () => Promise.resolve()
const name = '旧名字'
const dataset = { id: 'books', label: '书', fields: [{ id: 'title', label: '书名', type: 'text' }] }
const group = { id: 'g', name, type: 'free', inviteCode: '', inviteEnabled: true, myRole: 'owner' }

const FORMS: Record<string, ReactElement> = {
  'a new todo': <TodoCreateForm {...sheet} goals={[]} showHeader={false} onSubmit={done} />,
  'a todo on a phone': (
    <EditTodoDialog {...sheet} todo={{ id: 't', title: name } as never} onConfirm={done as never} onDelete={done} />
  ),
  'a bill': <FinanceEntryPage />,
  'a habit': <HabitEditorSheet {...sheet} />,
  'a milestone': <MilestoneEditor {...sheet} />,
  'a star': <StarEditSheet {...sheet} star={{ id: 's', name } as never} />,
  'a new group': <CreateGroupSheet {...sheet} onCreated={done} />,
  'the settings of a group': <GroupSettingsSheet {...sheet} group={group as never} onSave={done} onDissolve={done} />,
  'a reward': (
    <RewardItemDialog {...sheet} initial={null} template={getGrowthTemplate()} onSave={done} onDelete={done} />
  ),
  'a quick message': (
    <CustomQuickFunctionEditor {...sheet} edited={null} existing={[]} onEdit={done} onChanged={done} />
  ),
  'a scheduled task': <ScheduledTaskEditorSheet open {...sheet} />,
  'a project': <ProjectFormSheet open {...sheet} project={{ id: 'p', name } as never} />,
  'a task from an earlier version': (
    <ForkVersionSheet open {...sheet} taskId="t" version={{ jobId: 'j', versionNo: 1 } as never} sourceTitle="" />
  ),
  'a skill': <SkillEditorSheet {...sheet} skill={{ id: 'k', slug: 'k', name }} />,
  'a jotting': <MessageEditSheet {...sheet} message={{ id: 'm', content: name } as never} />,
  'a record of the workspace': (
    <WorkspaceRecordEditor {...sheet} dataset={dataset as never} onSave={done} onDelete={done} />
  ),
}

const firstField = async () => (await screen.findAllByRole<HTMLInputElement>('textbox'))[0]!
const typeIn = async (form: ReactElement, value: string) => {
  render(form)
  fireEvent.change(await firstField(), { target: { value } })
}
/** Opens the form and closes it again. Returns what its first field contained. */
const lookInto = async (form: ReactElement) => {
  const { unmount } = render(form)
  const { value } = await firstField()
  unmount()
  return value
}

test.each(Object.entries(FORMS))(
  'when the session expires while the user edits %s, only this user finds the input again, until the form is closed',
  async (_, form) => {
    await signIn(OWN)
    const before = await lookInto(form)
    await typeIn(form, '12')
    expire()
    await signIn(OTHER)
    expect(await lookInto(form)).toBe(before)
    await signIn(OWN)
    expect([await lookInto(form), await lookInto(form)]).toEqual(['12', before])
  },
)

test('input is kept when the user leaves the page, but not when the form is closed there or was saved', async () => {
  const say = vi.spyOn(toast, 'info')
  const form = FORMS['a habit']!
  await signIn(OWN)
  await typeIn(form, '晨跑')
  leavePage()
  expect(say).toHaveBeenCalledOnce()
  expect([await lookInto(form), await lookInto(form)]).toEqual(['晨跑', ''])
  await typeIn(form, '夜跑')
  fireEvent.click(screen.getByRole('button', { name: '创建习惯' }))
  leavePage()
  expect(await lookInto(form)).toBe('')
  expect(say).toHaveBeenCalledOnce()
})

test.each([
  ['goes from one record straight to another one', '/goal-detail?id=a', '/goal-detail?id=b', '12'],
  ['only opens a record beside the page', '/goals', '/goals?pane=entity:diary:a', ''],
])('when the user %s, input is kept only if the page was left', async (_, from, to, kept) => {
  await signIn(OWN)
  appRouter.replace(from)
  await typeIn(FORMS['a habit']!, '12')
  appRouter.replace(to)
  cleanup()
  expect(await lookInto(FORMS['a habit']!)).toBe(kept)
  expect(await lookInto(FORMS['a habit']!)).toBe('')
})

const send = () => UserSkillsApi.update('k', {}) as Promise<never>
const reward = { ...sheet, initial: null, template: getGrowthTemplate(), onDelete: done }
const todo = { ...sheet, todo: { id: 't', title: name } as never, onDelete: done }
const SAVED: Record<string, { button: string; form: ReactElement }> = {
  'a habit': { button: '创建习惯', form: FORMS['a habit']! },
  'a new todo': { button: '创建', form: <TodoCreateForm {...sheet} goals={[]} showHeader={false} onSubmit={send} /> },
  'a reward': { button: '添加', form: <RewardItemDialog {...reward} onSave={send} /> },
  'a skill': { button: '保存', form: FORMS['a skill']! },
  'a star': { button: '保存', form: FORMS['a star']! },
  'a todo on a phone': { button: '保存', form: <EditTodoDialog {...todo} onConfirm={send} /> },
  'a rating': {
    button: '提交',
    form: <FeedbackReasonSheet {...sheet} messageId="m" rating={{}} onSubmitted={done} />,
  },
}
test.each(Object.entries(SAVED))(
  'if saving %s fails after the user has left, the input comes back',
  async (_, saved) => {
    const { button, form } = saved
    const say = vi.spyOn(toast, 'info').mockClear()
    await signIn(OWN)
    const before = await lookInto(form)
    await typeIn(form, '12')
    for (const field of screen.getAllByRole('textbox')) fireEvent.change(field, { target: { value: '12' } })
    let answer = () => undefined as void
    const answered = new Promise<void>((resolve) => (answer = resolve))
    vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => answered.then(() => server.fetch(...request)))
    server.fail({ path: '/', status: 400 })
    fireEvent.click(screen.getByRole('button', { name: button }))
    leavePage()
    expect([await lookInto(form), say.mock.calls.length]).toEqual([before, 0])
    answer()
    await waitFor(() => expect(say).toHaveBeenCalledOnce())
    server.dispose()
    expect([await lookInto(form), await lookInto(form)]).toEqual(['12', before])
  },
)

test('if no response arrives after the user has left, the input comes back, and saving it again creates no second record', async () => {
  const complain = vi.spyOn(toast, 'error').mockClear()
  const form = FORMS['a habit']!
  await signIn(OWN)
  await typeIn(form, '早睡')
  server.fail({ path: '/habits', method: 'POST', drop: true, applied: true })
  fireEvent.click(screen.getByRole('button', { name: '创建习惯' }))
  leavePage()
  await waitFor(() => expect(complain).toHaveBeenCalledOnce(), { timeout: 10_000 })
  server.dispose()
  render(form)
  expect((await firstField()).value).toBe('早睡')
  fireEvent.click(screen.getByRole('button', { name: '创建习惯' }))
  const succeed = vi.spyOn(toast, 'success').mockClear()
  await waitFor(() => expect(succeed).toHaveBeenCalledOnce())
  expect((await HabitsApi.list()).filter((habit) => habit.name === '早睡')).toHaveLength(1)
})

test('if saving fails after another user has signed in, this user does not find the input', async () => {
  const form = FORMS['a habit']!
  await signIn(OWN)
  await typeIn(form, '12')
  let fail = (_: Error) => undefined as void
  const failed = new Promise<never>((_, reject) => (fail = reject))
  vi.stubGlobal('fetch', () => failed)
  fireEvent.click(screen.getByRole('button', { name: '创建习惯' }))
  expire()
  await signIn(OTHER)
  expect([await lookInto(form), await lookInto(form)]).toEqual(['', ''])
  const complain = vi.spyOn(toast, 'error').mockClear()
  fail(new TypeError('Failed to fetch'))
  await waitFor(() => expect(complain).toHaveBeenCalledOnce())
  expect(await lookInto(form)).toBe('')
  await signIn(OWN)
  expect(await lookInto(form)).toBe('12')
})

test('input is also kept if the same form was closed in another tab before', async () => {
  const form = FORMS['a habit']!
  await signIn(OWN)
  await typeIn(form, '晨跑')
  render(form).unmount()
  leavePage()
  expect(await lookInto(form)).toBe('晨跑')
})

test('input in the detail pane is kept when another record is opened there', async () => {
  const form = FORMS['a habit']!
  registerDetailPaneKind('entity', { view: ({ entry }) => <Fragment key={entry.id}>{form}</Fragment> })
  const open = (id: string) =>
    act(() => useDetailPaneStore.getState().open({ kind: 'entity', entity: 'goal', id, title: id }))
  await signIn(OWN)
  render(<DetailPane />)
  open('a')
  fireEvent.change(await firstField(), { target: { value: '晨跑' } })
  open('b')
  expect((await firstField()).value).toBe('晨跑')
  cleanup()
  expect(await lookInto(form)).toBe('')
})

test('a change that another device makes while a todo is open does not count as unsaved input', async () => {
  const say = vi.spyOn(toast, 'info').mockClear()
  const form = (title: string) => (
    <TodoCreateForm goals={[]} onSubmit={done} editingTodo={{ id: 'run', title, goalId: null } as never} />
  )
  await signIn(OWN)
  const { rerender } = render(form('跑步'))
  rerender(form('晨跑'))
  expect((await firstField()).value).toBe('晨跑')
  leavePage()
  expect(say).not.toHaveBeenCalled()
  expect(await lookInto(form('夜跑'))).toBe('夜跑')
})

test('a draft is only shown for its own record, with a warning if the same field was changed elsewhere', async () => {
  const warn = vi.spyOn(toast, 'warning')
  const editor = (id: string, habit: object) => <HabitEditorSheet {...sheet} habit={{ id, ...habit } as never} />
  await signIn(OWN)
  await typeIn(editor('run', { name: '跑步' }), '晨跑')
  expire()
  await signIn(OWN)
  expect(await lookInto(editor('read', { name: '看书' }))).toBe('看书')
  render(editor('run', { name: '跑步', description: '慢慢来' }))
  expect([(await firstField()).value, warn.mock.calls.length]).toEqual(['晨跑', 0])
  expect(screen.getByDisplayValue('慢慢来')).toBeTruthy()
  expire()
  await signIn(OWN)
  expect(await lookInto(editor('run', { name: '夜跑' }))).toBe('晨跑')
  expect(warn).toHaveBeenCalledOnce()
})
