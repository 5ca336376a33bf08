import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState, type ReactElement } from 'react'
import { toast } from 'sonner'
import { AccountSession } from '@/auth/AccountSession'
import { saveAuthSession } from '@/auth/sessionRecord'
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
import { UserSkillsApi } from '@/services/UserSkillsApi'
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

const sheet = { onClose: () => undefined }
const done = () => Promise.resolve()
const name = '旧名字'
const dataset = { id: 'books', label: '书', fields: [{ id: 'title', label: '书名', type: 'text' }] }
const group = { id: 'g', name, type: 'free', inviteCode: '', inviteEnabled: true, myRole: 'owner' }

const Star = () => {
  const [form, setForm] = useState({ name, content: '' })
  return <StarEditSheet {...sheet} starId="s" form={form} isSaving={false} onChange={setForm} onSave={done} />
}
const FORMS: Record<string, ReactElement> = {
  'a new todo': <TodoCreateForm {...sheet} goals={[]} showHeader={false} onSubmit={done} />,
  'a todo on a phone': (
    <EditTodoDialog {...sheet} todo={{ id: 't', title: name } as never} onConfirm={done as never} onDelete={done} />
  ),
  'a bill': <FinanceEntryPage />,
  'a habit': <HabitEditorSheet {...sheet} />,
  'a milestone': <MilestoneEditor {...sheet} />,
  'a star': <Star />,
  'a new group': <CreateGroupSheet {...sheet} onCreated={done} />,
  'the settings of a group': <GroupSettingsSheet {...sheet} group={group as never} onSave={done} onDissolve={done} />,
  'a reward': (
    <RewardItemDialog
      {...sheet}
      initial={null}
      template={getGrowthTemplate()}
      busy={false}
      onSubmit={done}
      onDelete={done}
    />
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
  const leave = () => {
    appRouter.replace(window.location.pathname === '/habits' ? '/' : '/habits')
    cleanup()
  }
  await signIn(OWN)
  await typeIn(form, '晨跑')
  leave()
  expect(say).toHaveBeenCalledOnce()
  expect([await lookInto(form), await lookInto(form)]).toEqual(['晨跑', ''])
  await typeIn(form, '夜跑')
  fireEvent.click(screen.getByRole('button', { name: '创建习惯' }))
  leave()
  expect(await lookInto(form)).toBe('')
  expect(say).toHaveBeenCalledOnce()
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
  appRouter.replace(window.location.pathname === '/habits' ? '/' : '/habits')
  cleanup()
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
