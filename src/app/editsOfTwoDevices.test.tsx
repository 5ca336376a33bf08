import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ReactNode } from 'react'
import { CustomQuickFunctionEditor } from '@/cloudtasks/quickMessages/CustomQuickFunctionEditor'
import { ScheduledTaskEditorSheet } from '@/cloudtasks/scheduled/ScheduledTaskEditorSheet'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { GroupSettingsSheet } from '@/groups/manage/GroupSettingsSheet'
import { FinanceEntryPage } from '@/plugins/finance/entry/FinanceEntryPage'
import { HabitEditorSheet } from '@/plugins/habits/editor/HabitEditorSheet'
import { GroupsApi } from '@/services/GroupsApi'
import { createTestServer } from '../../server/testServer'

const server = createTestServer()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await signInTo(server, '13500090000')
})

interface Edited {
  /** The API path of the record. */
  path: string
  made: object
  method: 'put' | 'patch'
  editor: (record: never) => ReactNode
  /** The label of the field that the user changes on this device, and its new value. */
  typed: [label: string, value: string]
  save: string
  elsewhere: object
  /** The expected record, with the changes of both devices. */
  after: object
}

const close = () => undefined
const CASES: Record<string, Edited> = {
  habit: {
    path: '/habits',
    made: { name: '晨跑', icon: '🏃' },
    method: 'put',
    editor: (habit) => <HabitEditorSheet habit={habit} onClose={close} />,
    typed: ['习惯名称', '夜跑'],
    save: '保存修改',
    elsewhere: { icon: '💪', reminderEnabled: true, reminderTime: '20:00' },
    after: { name: '夜跑', icon: '💪', reminderEnabled: true, reminderTime: '20:00' },
  },
  group: {
    path: '/groups',
    made: { name: '看海', type: 'free' },
    method: 'patch',
    editor: (group) => (
      <GroupSettingsSheet
        group={group}
        onSave={async (changes) => {
          await GroupsApi.updateGroup((group as { id: string }).id, changes)
        }}
        onDissolve={close}
        onClose={close}
      />
    ),
    typed: ['群名称', '看山'],
    save: '保存',
    elsewhere: { inviteEnabled: false, description: '周末去' },
    after: { group: { name: '看山', inviteEnabled: false, description: '周末去' } },
  },
  'scheduled task': {
    path: '/schedule-tasks',
    made: { title: '晚间回顾', requirement: '写晚间回顾', triggerType: 'time', frequency: 'daily', time: '08:00' },
    method: 'patch',
    editor: (task) => <ScheduledTaskEditorSheet open task={task} onClose={close} />,
    typed: ['任务标题', '晨报'],
    save: '保存修改',
    elsewhere: { triggerType: 'time', frequency: 'daily', time: '07:00' },
    after: { title: '晨报', time: '07:00' },
  },
  'quick message': {
    path: '/users/me/custom-functions',
    made: { name: '部署', icon: 'rocket', prompt: '部署项目' },
    method: 'patch',
    editor: (one) => (
      <CustomQuickFunctionEditor
        edited={one}
        existing={[]}
        onEdit={close}
        onChanged={() => Promise.resolve()}
        onClose={close}
      />
    ),
    typed: ['功能名称', '上线'],
    save: '保存修改',
    elsewhere: { prompt: '部署到测试环境' },
    after: { name: '上线', prompt: '部署到测试环境' },
  },
  bill: {
    path: '/finance/records',
    made: { type: 'expense', amount: 48.5, category: '餐饮', date: '2026-03-12', description: '' },
    method: 'put',
    editor: ({ id }: { id: string }) => {
      window.history.replaceState(null, '', `/p/finance/create?id=${id}`)
      return <FinanceEntryPage />
    },
    typed: ['备注', '和阿宁'],
    save: '保存修改',
    elsewhere: { type: 'expense', amount: 58, category: '购物', date: '2026-03-11', description: '' },
    after: { amount: 58, category: '购物', date: '2026-03-11', description: '和阿宁' },
  },
}

test.each(Object.entries(CASES))('a %s keeps what another device changes while it is edited', async (_, edited) => {
  const { path, made, method, editor, typed, save, elsewhere, after } = edited
  const record = await apiClient.post<{ id: string }>(path, made)
  const { unmount } = render(editor(record as never))
  const field = await screen.findByLabelText(typed[0])
  await apiClient[method](`${path}/${record.id}`, elsewhere)
  fireEvent.change(field, { target: { value: typed[1] } })
  fireEvent.click(screen.getByRole('button', { name: save }))
  await waitFor(async () => expect(await apiClient.get(`${path}/${record.id}`)).toMatchObject(after))
  unmount()
})
