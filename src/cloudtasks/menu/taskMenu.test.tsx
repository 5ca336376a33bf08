import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { signInTo } from '@/core/session/testSession'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { normalizeJobPermissions } from '@/settings/permissions/jobPermissions'
import type { TaskPermissionsSheet } from '@/settings/permissions/TaskPermissionsSheet'
import { createTestServer } from '../../../server/testServer'
import { TaskSkillsSheet } from './TaskSkillsSheet'
import { useTaskSettings } from './useTaskSettings'

const server = createTestServer()
let taskId: string

beforeEach(async () => {
  await signInTo(server)
  const request = { title: '周报', prompt: '写成周报', draftSessionId: '', skipUserMessage: false, idempotencyKey: 'k' }
  taskId = (await RemoteJobsApi.create(request)).job.id
})
afterEach(() => server.dispose())

test('a permission that another device has withdrawn stays withdrawn when another one is changed here', async () => {
  const { result } = renderHook(() => useTaskSettings(taskId))
  const sheet = () => (result.current.settingsSheet as { props: ComponentProps<typeof TaskPermissionsSheet> }).props
  act(() => result.current.openSettings())
  await waitFor(() => expect(sheet().isLoading).toBe(false))
  const { value } = sheet()
  await RemoteJobsApi.updatePermissions(taskId, { ...value, privacy: { ...value.privacy, diaries: false } })
  act(() => sheet().onChange({ ...value, egressMode: 'none' }))
  act(() => sheet().onSave())
  await waitFor(() => expect(sheet().open).toBe(false))
  const { effective } = await RemoteJobsApi.getPermissions(taskId)
  expect(normalizeJobPermissions(effective)).toMatchObject({ egressMode: 'none', privacy: { diaries: false } })
})

test('a permission can be withdrawn when the response to granting it was lost', async () => {
  const { result } = renderHook(() => useTaskSettings(taskId))
  const sheet = () => (result.current.settingsSheet as { props: ComponentProps<typeof TaskPermissionsSheet> }).props
  const allowDiaries = (diaries: boolean) => {
    const { value, onChange } = sheet()
    act(() => onChange({ ...value, privacy: { ...value.privacy, diaries } }))
    act(() => sheet().onSave())
  }
  const mayRead = async () =>
    normalizeJobPermissions((await RemoteJobsApi.getPermissions(taskId)).effective).privacy.diaries
  const known = normalizeJobPermissions(undefined)
  await RemoteJobsApi.updatePermissions(taskId, { ...known, privacy: { ...known.privacy, diaries: false } })
  act(() => result.current.openSettings())
  await waitFor(() => expect(sheet().isLoading).toBe(false))
  server.fail({ path: `/remote-jobs/${taskId}/permissions`, method: 'PATCH', drop: true, applied: true, times: 2 })
  allowDiaries(true)
  await waitFor(async () => expect(await mayRead()).toBe(true))
  await waitFor(() => expect([sheet().isLoading, sheet().isSaving]).toEqual([false, false]))
  allowDiaries(false)
  await waitFor(() => expect(sheet().open).toBe(false))
  expect(await mayRead()).toBe(false)
})

test('a skill that another device has chosen stays chosen when another one is chosen here', async () => {
  const { available, effective } = await RemoteJobsApi.getSkills(taskId)
  const [mine, theirs] = [...available.user, ...available.official].filter(({ slug }) => !effective.includes(slug))
  render(<TaskSkillsSheet open onClose={() => undefined} taskId={taskId} />)
  fireEvent.click(await screen.findByText(/^公共 \(/))
  const row = await screen.findByText(mine!.name!)
  await RemoteJobsApi.updateSkills(taskId, [...effective, theirs!.slug])
  fireEvent.click(row)
  await waitFor(async () =>
    expect((await RemoteJobsApi.getSkills(taskId)).effective).toEqual([...effective, theirs!.slug, mine!.slug]),
  )
})
