/*
 * Tests the manifest look-ups, the store of plug-in switches and the page host against the real
 * manifests. The requests to the server are mocked, some with answers that are held back, so that
 * a test can choose the order in which they arrive. The store and the page registry are module
 * state shared by all tests, so the store is cleared after each test, while registered pages
 * remain.
 */
import { act, cleanup, render, screen } from '@testing-library/react'
import { Route, Router } from 'wouter'
import { memoryLocation } from 'wouter/memory-location'
import { windowTitle } from '@/core/pages/windowTitle'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { PluginsApi, type PluginStateRecord } from '@/services/PluginsApi'
import { indexPlugins, listPluginNav, pluginSkillRoutes, resolvePluginPage } from './findPlugins'
import { pluginManifests } from './pluginManifests'
import { PluginRoutePage } from './PluginPageHost'
import { registerPluginPages } from './pluginPageRegistry'
import { usePluginStore } from './usePluginStore'

const store = () => usePluginStore.getState()

/** Delays the responses to requests for the plug-in list. Each returned function sends the response to one request. */
function heldAnswers() {
  const waiting: ((list: PluginStateRecord[]) => void)[] = []
  // The promise's resolve function is kept in `waiting`, so a request stays open until the test
  // calls it. The index is the order of the requests.
  vi.spyOn(PluginsApi, 'list').mockImplementation(() => new Promise((answer) => waiting.push(answer)))
  return waiting
}

beforeEach(() => localStorage.setItem('token', 'a-token'))

afterEach(() => {
  cleanup()
  // Ends the session as a logout would, so that the next test doesn't start with this one's list
  // or pending request.
  clearAtSessionEnd('traces')
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('the manifests', () => {
  test('the manifests define pages, entries and locked addresses', () => {
    // The empty segment is ignored, so this is the page 'create'.
    expect(resolvePluginPage('finance', ['', 'create'])?.decl.title).toBe('记一笔')
    expect(resolvePluginPage('finance', ['create', 'x'])).toBeNull()
    expect(resolvePluginPage('nothing', [])).toBeNull()
    expect(listPluginNav('connections').map(({ path }) => path)).toEqual(['/p/mcp-server', '/p/connectors', '/p/mcp'])
    // Each plug-in with a skill gives its old address first, then its start page. The sub-pages of
    // finance add nothing.
    expect(pluginSkillRoutes().map(({ prefix }) => prefix)).toEqual(
      ['habits', 'finance', 'white-noise'].flatMap((id) => [`/${id}`, `/p/${id}`]),
    )
  })

  test('every page has its own window title', () => {
    // The demo is only for developers.
    const addresses = pluginManifests
      .filter(({ id }) => id !== 'demo')
      .flatMap(({ id, pages }) => pages.map(({ slug }) => ['/p', id, ...slug].join('/')))
    // An address without a title of its own would get the same title as the home page.
    expect(addresses.filter((address) => windowTitle(address) === windowTitle('/'))).toEqual([])
  })

  test('two plug-ins cannot have the same id', () => {
    expect(() => indexPlugins([...pluginManifests, pluginManifests[0]!])).toThrow('[Plugin] 插件 id 重复：habits')
  })
})

describe('the switches', () => {
  test('simultaneous calls share one request, and the next user gets a request of their own', async () => {
    const answers = heldAnswers()
    void store().fetchPlugins(true)
    void store().fetchPlugins(true)
    expect(answers).toHaveLength(1)
    // The first request is still open here. The next call must neither join it nor wait for it.
    clearAtSessionEnd('traces')
    const asked = store().fetchPlugins(true)
    expect(answers).toHaveLength(2)
    answers[1]!([{ id: 'mcp', enabled: true }])
    await asked
    // The previous session's answer arrives last and says that the plug-in is off. It must be
    // ignored.
    answers[0]!([{ id: 'mcp', enabled: true, userEnabled: false }])
    // Gives the late answer a chance to be processed before the check.
    await Promise.resolve()
    expect(store().isVisible('mcp')).toBe(true)
  })

  test('after a failure it waits 10 seconds before the next request, unless it is forced', async () => {
    vi.useFakeTimers()
    const list = vi.spyOn(PluginsApi, 'list').mockRejectedValue(new Error('断了'))
    await store().fetchPlugins()
    vi.advanceTimersByTime(5_000)
    await store().fetchPlugins()
    expect(list).toHaveBeenCalledTimes(1)
    await store().fetchPlugins(true)
    // Three requests are expected: the first one, the forced one after 5 seconds, and this one 10
    // seconds after the forced one. The unforced call at 5 seconds sends none.
    vi.advanceTimersByTime(10_000)
    await store().fetchPlugins()
    expect(list).toHaveBeenCalledTimes(3)
  })

  test('a list that was requested before a change does not undo that change', async () => {
    const answers = heldAnswers()
    const asked = store().fetchPlugins()
    vi.spyOn(PluginsApi, 'toggle').mockResolvedValue([{ id: 'mcp', enabled: true, userEnabled: false }])
    await store().togglePlugin('mcp', false)
    // This empty list was requested before the toggle, so it must not replace the newer state.
    answers[0]!([])
    await asked
    expect(store().isVisible('mcp')).toBe(false)
  })
})

describe('the pages', () => {
  // Runs once for the whole group, because the registry has no way to remove a page and a second
  // registration would throw.
  registerPluginPages('mcp', { '': () => '工具页' })

  // Renders the route with an address in memory, so the browser's own address isn't touched.
  const open = (path: string) =>
    render(
      <Router hook={memoryLocation({ path }).hook}>
        <Route path="/p/:plugin/*?">
          <PluginRoutePage />
        </Route>
      </Router>,
    )

  test.each([
    ['/p/finance/x', '插件 finance 未声明路径 /x。'],
    ['/p/nothing', '插件 nothing 未声明路径 /。'],
    ['/p/mcp', '工具页'],
  ])('%s: %s', async (path, text) => {
    vi.spyOn(PluginsApi, 'list').mockResolvedValue([])
    open(path)
    // `findByText` waits, because the store's list arrives asynchronously.
    expect(await screen.findByText(text)).toBeTruthy()
  })

  test('the page of a plug-in that is switched off is replaced by a notice at once', async () => {
    vi.spyOn(PluginsApi, 'list').mockResolvedValue([])
    open('/p/mcp')
    vi.spyOn(PluginsApi, 'toggle').mockResolvedValue([{ id: 'mcp', enabled: true, userEnabled: false }])
    // `act` lets React render the store's change before the synchronous checks below.
    await act(() => store().togglePlugin('mcp', false))
    expect(screen.getByText('自定义 MCP 已停用')).toBeTruthy()
    expect(screen.queryByText('工具页')).toBeNull()
  })

  test('a page cannot be registered twice', () => {
    // The start page of 'mcp' is already registered at the top of this group, so one more call is
    // enough.
    expect(() => registerPluginPages('mcp', { '': () => null })).toThrow('[Plugin] 插件 mcp 页面 / 重复注册')
  })
})
