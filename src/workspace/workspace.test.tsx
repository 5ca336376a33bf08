import { act, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react'
import { typedApiClient } from '@/core/http/typedApiClient'
import { appRouter } from '@/core/navigation/appRouter'
import { signInTo } from '@/core/session/testSession'
import { addDays } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { subscribeAnyChange } from '@/localdata/queryCache/recordsChanged'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceBlock, WorkspaceField, WorkspaceState } from '@/services/workspaceRecords'
import { createTestServer } from '../../server/testServer'
import { UiBlock } from './blocks/UiBlock'
import { WorkspaceDatasetSection } from './blocks/WorkspaceDatasetSection'
import { useWorkspaceComposer } from './compose/useWorkspaceComposer'
import { useCustomWorkspace } from './data/useCustomWorkspace'
import { useWorkspaceRecordSearch } from './data/useWorkspaceRecordSearch'
import type { RecordSelection } from './data/viewData'
import { BabyCareTimer } from './days/BabyCareTimer'
import { RecordEditorHost } from './page/RecordEditorHost'
import { useWorkspaceDesign } from './page/useWorkspaceDesign'
import { WorkspacePagesView } from './page/WorkspacePagesView'
import { updateRecord } from './records/updateRecord'
import { WorkspaceRecordEditor } from './records/WorkspaceRecordEditor'

const server = createTestServer()
let userId = ''

beforeEach(async () => {
  userId = (await signInTo(server)).id
})
afterEach(() => {
  vi.restoreAllMocks()
  server.dispose()
})

const press = async (name: string | RegExp) => fireEvent.click(await screen.findByRole('button', { name }))

/** Resolves when visible lists are loaded again because of the last change. */
const changeReported = () => new Promise((resolve) => subscribeAnyChange(resolve))

async function showPlans() {
  const { id, spec } = await workspaceApi.fromTemplate('study')
  await workspaceApi.apply(id, null)
  const dataset = spec.datasets.find((each) => each.id === 'plan')!
  const blocks: WorkspaceBlock[] = ['stats', 'list'].map((type) => ({ id: type, title: type, type, datasetId: 'plan' }))
  const read = vi.spyOn(workspaceApi, 'records')
  await workspaceApi.createRecord('plan', { id: 'a', values: { title: '线代', done: true } })
  await changeReported()
  render(<WorkspaceDatasetSection dataset={dataset} blocks={blocks} locked={false} />)
  await screen.findByText('1 / 1')
  return {
    dataset,
    read,
    titles: () => server.records<{ values: object }>('workspaceRecords', userId).map(({ values }) => values),
  }
}

test('blocks of one dataset share one request, and retrying a new record after a lost response saves it once, with the latest text', async () => {
  const { read, titles } = await showPlans()
  expect(read).toHaveBeenCalledTimes(1)
  await press('新增')
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '英语' } })
  server.fail({ path: '/custom-workspace/datasets', method: 'POST', drop: true, applied: true, times: 2 })
  await press('保存')
  await screen.findByText(/可能已经完成/)
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '英语阅读' } })
  await press('保存')
  await waitFor(() => expect(titles()).toMatchObject([{ title: '线代' }, { title: '英语阅读' }]))
  await screen.findByText('1 / 2')
})

test('a record that was added on another device appears when the user returns to the window', async () => {
  await showPlans()
  await typedApiClient.POST('/custom-workspace/datasets/plan/records', { body: { id: 'b', values: { title: '英语' } } })
  fireEvent.focus(window)
  await screen.findByText('1 / 2')
})

test('the records of a day are requested once when the user returns from another browser tab', async () => {
  const ask = vi.spyOn(workspaceApi, 'searchRecords')
  const data = { datasets: [], unsaved: [], shiftSampleDates: false }
  const { result } = renderHook(() => useWorkspaceRecordSearch(data, {}))
  await waitFor(() => expect(result.current.result).toBeDefined())
  for (const isHidden of [true, false]) {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden)
    fireEvent(document, new Event('visibilitychange'))
  }
  expect(ask).toHaveBeenCalledTimes(2)
})

test('if another device has published a workspace without the shown dataset, the workspace is loaded again once', async () => {
  const { dataset, read } = await showPlans()
  const { result } = renderHook(() => useCustomWorkspace(userId))
  await waitFor(() => expect(result.current.data).not.toBeNull())
  const { id } = await workspaceApi.fromTemplate('baby')
  const body = { versionId: id, expectedVersionId: result.current.data!.active!.id }
  await typedApiClient.POST('/custom-workspace/apply', { body })
  read.mockClear()
  const blocks: WorkspaceBlock[] = [{ id: 'l', title: '另一页', type: 'list', datasetId: 'plan' }]
  render(<WorkspaceDatasetSection dataset={{ ...dataset, id: 'mistakes' }} blocks={blocks} locked={false} />)
  await waitFor(() => expect(result.current.data?.active?.id).toBe(id))
  await workspaceApi.read()
  expect(read).toHaveBeenCalledOnce()
})

test('a counter counts all records of today, whichever page of the list is shown', async () => {
  const fields: WorkspaceField[] = [{ id: 'amount', label: '次数', type: 'number' }]
  const dataset = { id: 'water', label: '喝水', fields }
  const blocks = (['counter', 'list'] as const).map((type) => ({ id: type, title: type, type, datasetId: 'water' }))
  const pages = [{ id: 'p', label: '喝水', blocks }]
  const { id } = await workspaceApi.compose({ schemaVersion: 1, title: '喝水', datasets: [dataset], pages }, '喝水')
  await workspaceApi.apply(id, null)
  for (let at = 0; at < 31; at++) await workspaceApi.createRecord('water', { id: `n${at}`, values: { amount: 2 } })
  render(<WorkspaceDatasetSection dataset={dataset} blocks={blocks} locked={false} />)
  await screen.findByText('今天 31 次')
  await press('下一页')
  await press('记一次')
  await screen.findByText('今天 32 次')
  screen.getByText('63')
})

test('a counter counts by the date field of a record, whatever that field is called', async () => {
  const fields: WorkspaceField[] = [
    { id: 'amount', label: '金额', type: 'number' },
    { id: 'paid_on', label: '到账日', type: 'date' },
  ]
  const dataset = { id: 'income', label: '收入', fields }
  const blocks: WorkspaceBlock[] = [{ id: 'c', title: '收入', type: 'counter', datasetId: 'income' }]
  const pages = [{ id: 'p', label: '收入', blocks }]
  const { id } = await workspaceApi.compose({ schemaVersion: 1, title: '收入', datasets: [dataset], pages }, '收入')
  await workspaceApi.apply(id, null)
  await workspaceApi.createRecord('income', { id: 'a', values: { amount: 5, paid_on: addDays(toLocalDateKey(), -1) } })
  await workspaceApi.createRecord('income', { id: 'b', values: { amount: 7, paid_on: toLocalDateKey() } })
  render(<WorkspaceDatasetSection dataset={dataset} blocks={blocks} locked={false} />)
  await screen.findByText('今天 1 次')
})

test('a click whose response was lost counts once, and the next click counts again', async () => {
  const fields: WorkspaceField[] = [{ id: 'times', label: '次数', type: 'number' }]
  const dataset = { id: 'water', label: '喝水', fields }
  const blocks: WorkspaceBlock[] = [{ id: 'c', title: '喝水', type: 'counter', datasetId: 'water' }]
  const pages = [{ id: 'p', label: '喝水', blocks }]
  const { id } = await workspaceApi.compose({ schemaVersion: 1, title: '喝水', datasets: [dataset], pages }, '喝水')
  await workspaceApi.apply(id, null)
  render(<WorkspaceDatasetSection dataset={dataset} blocks={blocks} locked={false} />)
  server.fail({ path: '/custom-workspace/datasets', method: 'POST', drop: true, applied: true, times: 1 })
  await press('记一次')
  await screen.findByText('今天 1 次')
  // The button stays disabled for a moment after the records have been read again.
  await waitFor(() => expect(screen.getByRole('button', { name: '记一次' })).toHaveProperty('disabled', false))
  await press('记一次')
  await screen.findByText('今天 2 次')
})

test('a timer cannot be discarded while its record is being saved', async () => {
  const fields: WorkspaceField[] = [{ id: 'minutes', label: '时长', type: 'number' }]
  const dataset = { id: 'piano', label: '练琴', fields }
  const blocks: WorkspaceBlock[] = [{ id: 't', title: '练琴', type: 'timer', datasetId: 'piano' }]
  const pages = [{ id: 'p', label: '练琴', blocks }]
  const { id } = await workspaceApi.compose({ schemaVersion: 1, title: '练琴', datasets: [dataset], pages }, '练琴')
  await workspaceApi.apply(id, null)
  render(<WorkspaceDatasetSection dataset={dataset} blocks={blocks} locked={false} />)
  await press('开始计时')
  server.fail({ path: '/custom-workspace/datasets', method: 'POST', status: 400, delay: 60 })
  await press('结束并保存')
  await press('放弃')
  screen.getByRole('button', { name: '放弃' })
  await waitFor(() => expect(screen.getByRole<HTMLButtonElement>('button', { name: '放弃' }).disabled).toBe(false))
  await press('放弃')
  await screen.findByRole('button', { name: '开始计时' })
  expect(server.records('workspaceRecords', userId)).toEqual([])
})

test('a number is saved as typed, and an invalid one is reported at its field', async () => {
  const dataset = { id: 'weight', label: '体重', fields: [{ id: 'kg', label: '体重', type: 'number' as const }] }
  const save = vi.fn(() => Promise.resolve())
  render(<WorkspaceRecordEditor dataset={dataset} onClose={() => {}} onSave={save} onDelete={save} />)
  const field = screen.getByLabelText<HTMLInputElement>('体重')
  for (const typed of ['7', '7.', '7.0', '7.05']) {
    fireEvent.change(field, { target: { value: typed } })
    expect(field.value).toBe(typed)
  }
  await press('保存')
  expect(save).toHaveBeenLastCalledWith(expect.objectContaining({ values: { kg: 7.05 } }), { kg: 7.05 })
  fireEvent.change(field, { target: { value: '七斤' } })
  await press('保存')
  await screen.findByText('「体重」请输入数字')
  expect(save).toHaveBeenCalledOnce()
})

test('editing a record that another device has changed keeps both changes, and asks before it replaces the same field', async () => {
  const { titles } = await showPlans()
  const changeElsewhere = (revision: number, values: object) =>
    workspaceApi.updateRecord('plan', { id: 'a', revision }, { ...values }, async () => undefined)
  const save = async (title: string) => {
    fireEvent.change(screen.getByLabelText('任务'), { target: { value: title } })
    await press('保存')
  }
  await press('编辑线代')
  await changeElsewhere(1, { note: '别处' })
  await save('线性代数')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(titles()).toEqual([{ title: '线性代数', note: '别处', done: true }])

  await press('编辑线性代数')
  await changeElsewhere(3, { title: '高等代数', note: '改过' })
  await save('矩阵')
  await screen.findByText('刚在别处把「任务」改成了「高等代数」。再点一次保存，就换成你填的')
  expect(titles()).toEqual([{ title: '高等代数', note: '改过', done: true }])
  fireEvent.change(screen.getByLabelText('备注'), { target: { value: '我的备注' } })
  await press('保存')
  await screen.findByText('刚在别处把「备注」改成了「改过」。再点一次保存，就换成你填的')
  await press('保存')
  await waitFor(() => expect(titles()).toEqual([{ title: '矩阵', note: '我的备注', done: true }]))
})

test('an update whose response was lost is not treated as a conflict, even if the text is changed before the retry', async () => {
  const { titles } = await showPlans()
  await press('编辑线代')
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '矩阵' } })
  server.fail({ path: '/custom-workspace/datasets', method: 'PATCH', drop: true, applied: true, times: 1 })
  server.fail({ path: '/custom-workspace/records/search', drop: true, times: 1 })
  await press('保存')
  await screen.findByText(/可能已经完成/)
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '矩阵论' } })
  await press('保存')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(titles()).toMatchObject([{ title: '矩阵论' }])
})

test('an update whose response was lost counts as saved, however many newer records there are', async () => {
  const { dataset, titles } = await showPlans()
  for (let at = 0; at < 31; at++) await workspaceApi.createRecord('plan', { id: `n${at}`, values: { title: `${at}` } })
  server.fail({ path: '/custom-workspace/datasets', method: 'PATCH', drop: true, applied: true, times: 1 })
  const record = { id: 'a', revision: 1, updatedAt: '', values: { title: '线代' } }
  await updateRecord(dataset, record, { title: '矩阵' })
  expect(titles()).toContainEqual({ title: '矩阵', done: true })
})

test('an update that the browser has sent twice is saved without a conflict', async () => {
  const { titles } = await showPlans()
  await press('编辑线代')
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '矩阵' } })
  // Imitates Chromium, which sends a request again if a reused connection is closed before the response.
  const { updateRecord } = workspaceApi
  vi.spyOn(workspaceApi, 'updateRecord').mockImplementationOnce(async (...change) => {
    await updateRecord(...change)
    return updateRecord(...change)
  })
  await press('保存')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(titles()).toMatchObject([{ title: '矩阵' }])
})

/** Changes the record 线代 without telling this device. */
const changeOnOtherDevice = () =>
  typedApiClient.PATCH('/custom-workspace/datasets/plan/records/a', { body: { revision: 1, values: { note: '别处' } } })

test('a record that another device has changed can be ticked, which causes one request', async () => {
  const { titles, read } = await showPlans()
  await changeOnOtherDevice()
  fireEvent.click(screen.getByRole('checkbox', { name: '完成线代' }))
  await waitFor(() => expect(titles()).toMatchObject([{ done: false, note: '别处' }]))
  await screen.findByText('0 / 1')
  expect(read).toHaveBeenCalledTimes(2)
})

test('a record that another device has changed can be deleted', async () => {
  const { titles } = await showPlans()
  await changeOnOtherDevice()
  await press('编辑线代')
  await press('删除')
  fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  await screen.findByText('还没有记录')
  expect(titles()).toEqual([])
})

test('in a day view a saved record shows its new text at once, and a record appears although its response was lost', async () => {
  const { id, spec } = await workspaceApi.fromTemplate('study')
  await workspaceApi.apply(id, null)
  await workspaceApi.createRecord('plan', { id: 'a', values: { title: '线代', scheduled_on: toLocalDateKey() } })
  const props = { spec, pages: spec.pages, segment: 'study_overview', unsaved: [], account: userId, gestureHost: null }
  const nothing = { setSegment: () => {}, empty: { label: '', onClick: () => {} } }
  render(<WorkspacePagesView {...props} {...nothing} search={{ isOpen: false, close: () => {} }} />)
  await press(/^线代/)
  fireEvent.change(screen.getByLabelText('备注'), { target: { value: '特征值' } })
  server.fail({ path: '/custom-workspace/records/search', delay: 200, times: 1 })
  await press('保存')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  await press(/^线代/)
  expect(screen.getByLabelText('备注')).toHaveProperty('value', '特征值')
  await press('关闭')

  await press('记计划')
  fireEvent.change(screen.getByLabelText('任务'), { target: { value: '英语' } })
  server.fail({ path: '/custom-workspace/datasets', method: 'POST', drop: true, applied: true, times: 2 })
  await press('保存')
  await screen.findByText(/可能已经完成/)
  await press('关闭')
  await screen.findByRole('button', { name: /^英语/ })

  // With seven days chosen, the heading no longer says today.
  expect(screen.queryByText(/^今天 周/)).toBeTruthy()
  await press('近七天')
  expect(screen.queryByText(/^今天 周/)).toBeNull()
})

test('the editor of a record stays open when another device removes its page', async () => {
  const { id, spec } = await workspaceApi.fromTemplate('study')
  await workspaceApi.apply(id, null)
  const search = { isOpen: false, close: () => {} }
  const shared = { setSegment: () => {}, gestureHost: null, unsaved: [], account: userId, search }
  const empty = { label: '', onClick: () => {} }
  const draw = (pages: typeof spec.pages) => (
    <WorkspacePagesView {...shared} empty={empty} spec={{ ...spec, pages }} pages={pages} segment="mistakes" />
  )
  const { rerender } = render(draw(spec.pages))
  await press('新增')
  fireEvent.change(screen.getByLabelText('题目'), { target: { value: '换元忘了换上下限' } })
  rerender(draw(spec.pages.filter((page) => page.id !== 'mistakes')))
  expect(screen.getByLabelText('题目')).toHaveProperty('value', '换元忘了换上下限')
  await press('保存')
  await waitFor(() => expect(screen.queryByLabelText('题目')).toBeNull())
  expect(screen.queryByRole('button', { name: /^编辑换元/ })).toBeNull()
  expect(server.records('workspaceRecords', userId)).toMatchObject([{ values: { title: '换元忘了换上下限' } }])
})

test('turning the page while a tick is being saved shows the records of the new page', async () => {
  const { titles } = await showPlans()
  for (let at = 0; at < 30; at++) await workspaceApi.createRecord('plan', { id: `n${at}`, values: { title: `${at}` } })
  const tick = await screen.findByRole('checkbox', { name: '完成29' })
  server.fail({ path: '/custom-workspace/datasets', method: 'PATCH', delay: 100, times: 1 })
  fireEvent.click(tick)
  await press('下一页')
  await waitFor(() => expect(titles()).toContainEqual({ title: '29', done: true }))
  await changeReported()
  await screen.findByRole('button', { name: '编辑线代' })
  expect(screen.queryByRole('button', { name: '编辑29' })).toBeNull()
})

test('blocks added while a workspace is being saved stay a draft, based on the saved version', async () => {
  const publish = vi.fn(async () => 'v1')
  const options = { live: null, segment: '', setSegment: vi.fn(), publish, setActionError: vi.fn() }
  const { result } = renderHook(() => useWorkspaceComposer(options))
  act(() => result.current.openBuilder('empty'))
  await waitFor(() => expect(result.current.catalog).toBeDefined())
  act(() => result.current.add('list'))
  await act(async () => {
    const saving = result.current.save()
    result.current.add('stats')
    await saving
  })
  expect(result.current.page?.blocks?.map(({ type }) => type)).toEqual(['list', 'stats'])
  await act(() => result.current.save())
  expect(publish).toHaveBeenLastCalledWith(expect.anything(), expect.anything(), 'v1')
  expect(result.current.copy).toBeUndefined()
})

test('a workspace that the user is building can be continued after a reload, until it is cancelled', async () => {
  const open = async () => {
    const options = { live: null, segment: '', setSegment: vi.fn(), publish: vi.fn(), setActionError: vi.fn() }
    const { result, unmount } = renderHook(() => useWorkspaceComposer(options))
    act(() => result.current.openBuilder('empty'))
    await waitFor(() => expect(result.current.catalog).toBeDefined())
    return { result, unmount }
  }
  const { result, unmount } = await open()
  act(() => result.current.add('list'))
  unmount()
  const { result: reloaded } = await open()
  expect(reloaded.current.page?.blocks).toHaveLength(1)
  act(() => reloaded.current.close())
  expect((await open()).result.current.page?.blocks).toEqual([])
})

test('deleting the only record of the last page goes back to the page before', async () => {
  await showPlans()
  for (let at = 0; at < 30; at++) await workspaceApi.createRecord('plan', { id: `n${at}`, values: { title: `${at}` } })
  await press('下一页')
  await press('编辑线代')
  await press('删除')
  fireEvent.click(within(await screen.findByRole('alertdialog')).getByRole('button', { name: '删除' }))
  await screen.findByRole('button', { name: '编辑29' })
  expect(screen.queryByText('还没有记录')).toBeNull()
})

test('the text of a failed request is appended to what the user has typed in the meantime', () => {
  const options = { data: null, hasVersion: true, findBase: vi.fn(), accept: vi.fn(), act: vi.fn() }
  const { result } = renderHook(() => useWorkspaceDesign(options))
  act(() => result.current.setInput('模考按科目分开'))
  act(() => result.current.write('加一页「周复盘」'))
  expect(result.current.input).toBe('模考按科目分开\n\n加一页「周复盘」')
})

test('if the templates fail to load, the live workspace is still shown, and the templates are requested again', async () => {
  const { id } = await workspaceApi.fromTemplate('study')
  await workspaceApi.apply(id, null)
  server.fail({ path: '/custom-workspace/templates', status: 503, times: 1 })
  const { result } = renderHook(() => useCustomWorkspace(userId))
  await waitFor(() => expect(result.current.error).not.toBe(''))
  expect(result.current.data?.active?.id).toBe(id)
  await act(() => result.current.refresh())
  expect([result.current.error, result.current.templates.length > 0]).toEqual(['', true])
})

test('a design request is shown after leaving the editor, and an older response does not hide it', async () => {
  const editor = renderHook(() => useCustomWorkspace(userId))
  await waitFor(() => expect(editor.result.current.data).not.toBeNull())
  editor.unmount()
  const { result } = renderHook(() => useCustomWorkspace(userId))
  await waitFor(() => expect(result.current.data).not.toBeNull())
  let answer = (_state: WorkspaceState) => {}
  vi.spyOn(workspaceApi, 'read').mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)))
  const reading = result.current.refresh()
  const generation = await workspaceApi.generate({ requestId: 'r', prompt: '加一页「周复盘」' })
  act(() => editor.result.current.acceptGeneration(generation))
  await waitFor(() => expect(result.current.data?.generations).toEqual([generation]))
  await act(async () => {
    answer({ id: userId, active: null, generations: [] })
    await reading
  })
  expect(result.current.data?.generations).toEqual([generation])
})

test('a baby timer continues after a restart, only for its own user, until it is cancelled', async () => {
  const show = (scope: string) => (
    <BabyCareTimer scope={scope} available={['baby_feed', 'baby_sleep']} onFinish={() => {}} />
  )
  const first = render(show('u1'))
  expect(screen.queryByText('吸奶')).toBeNull()
  await press('睡眠')
  first.unmount()
  const { rerender } = render(show('u2'))
  expect(screen.queryByText('计时中')).toBeNull()
  rerender(show('u1'))
  screen.getByText('计时中')
  await press('取消计时')
  expect(localStorage.getItem('velmorine:baby-timer:u1')).toBeNull()
})

test('a timer that is finished in two tabs becomes one record, with the fields from both', async () => {
  const { id, spec } = await workspaceApi.fromTemplate('baby')
  await workspaceApi.apply(id, null)
  const data = { datasets: spec.datasets, unsaved: [], shiftSampleDates: false }
  const opened: RecordSelection[] = []
  const finish = (selection: RecordSelection) => void opened.push(selection)
  const tab = <BabyCareTimer scope={userId} available={['baby_sleep']} onFinish={finish} />
  render([tab, tab].map((each, at) => <div key={at}>{each}</div>))
  fireEvent.click(screen.getAllByText('睡眠')[0]!)
  for (const button of screen.getAllByText('结束并填写')) fireEvent.click(button)
  const saved = vi.fn()
  const written = { 备注: '睡得很香', 宝宝昵称: '小满' }
  for (const [at, selection] of opened.entries()) {
    const [label, text] = Object.entries(written)[at]!
    saved.mockImplementation(() => selection.onSaved?.())
    const { unmount } = render(
      <RecordEditorHost data={data} selection={selection} onSaved={saved} onClose={() => {}} />,
    )
    fireEvent.change(screen.getByLabelText(label), { target: { value: text } })
    await press('保存')
    await waitFor(() => expect(saved).toHaveBeenCalledTimes(at + 1))
    unmount()
  }
  expect(screen.queryByText('计时中')).toBeNull()
  expect(server.records('workspaceRecords', userId)).toEqual([
    expect.objectContaining({ values: expect.objectContaining({ note: '睡得很香', baby: '小满' }) }),
  ])
})

test('the form of a finished timer shows the measured time, even if the user has left another new record unfinished', async () => {
  const { id, spec } = await workspaceApi.fromTemplate('baby')
  await workspaceApi.apply(id, null)
  const data = { datasets: spec.datasets, unsaved: [], shiftSampleDates: false }
  const open = (selection: Partial<RecordSelection>) => {
    appRouter.replace('/custom')
    const props = { data, selection: { datasetId: 'baby_sleep', ...selection }, onSaved: () => {}, onClose: () => {} }
    const { unmount } = render(<RecordEditorHost {...props} />)
    const leave = () => {
      appRouter.replace('/')
      unmount()
    }
    return { minutes: screen.getByLabelText<HTMLInputElement>(/时长/), leave }
  }
  const unfinished = open({})
  fireEvent.change(unfinished.minutes, { target: { value: '90' } })
  unfinished.leave()
  const timed = open({ newId: 'timer', initialValues: { minutes: 20 } })
  expect(timed.minutes.value).toBe('20')
  timed.leave()
  expect(open({}).minutes.value).toBe('90')
})

test.each([
  ['Hologram', {}, '这个 UI 组件暂不可用，可以删掉后重新添加。'],
  ['Table', { columns: 5, rows: [null] }, '这个 UI 组件渲染失败，可以删掉后重试。'],
])('a block of %s that cannot be drawn shows a hint', async (component, props, hint) => {
  vi.spyOn(console, 'error').mockReturnValue(undefined)
  render(<UiBlock component={component} props={props} />)
  await screen.findByText(hint)
})
