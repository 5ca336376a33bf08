import { appLogger } from '../log/appLogger'
import { nativePlugins, type LinkStatus } from '../platform/nativePlugins'
import { NetworkService } from './networkService'

const WIFI = { connected: true, connectionType: 'wifi' }
const MOBILE = { connected: true, connectionType: 'cellular' }
const NONE = { connected: false, connectionType: 'none' }

const heard: LinkStatus[] = []

beforeEach(() => {
  heard.length = 0
  vi.spyOn(appLogger, 'error').mockImplementation(() => undefined)
})

test('the phone reports whether there is a network, and only its loss and return are logged', async () => {
  let change: (status: LinkStatus) => void = () => undefined
  nativePlugins.network = {
    getStatus: async () => WIFI,
    addListener: async (_, listener) => {
      change = listener
      return { remove: async () => undefined }
    },
  }
  const info = vi.spyOn(appLogger, 'info').mockImplementation(() => undefined)
  const network = new NetworkService()
  await network.initialize()
  const stop = network.addListener((status) => heard.push(status))
  for (const status of [MOBILE, NONE, WIFI]) change(status)
  stop()
  change(NONE)
  expect(heard).toEqual([MOBILE, NONE, WIFI])
  expect(network.getStatus()).toBe(false)
  expect(info.mock.calls.flat()).toEqual([
    '[Network] Network lost',
    '[Network] Network restored',
    '[Network] Network lost',
  ])
})

test('if the plug-in fails, the browser reports whether there is a network', async () => {
  nativePlugins.network = {
    getStatus: async () => Promise.reject(new Error('no such plug-in')),
    addListener: async () => Promise.reject(new Error('no such plug-in')),
  }
  const browser = new NetworkService()
  await browser.initialize()
  browser.addListener((status) => heard.push(status))
  window.dispatchEvent(new Event('offline'))
  expect([browser.getStatus(), heard]).toEqual([false, [NONE]])
  expect(await browser.getStatusAsync()).toEqual({ connected: true, connectionType: 'unknown' })
  expect(appLogger.error).toHaveBeenCalledWith('[Network] Failed to initialize network service', {
    error: 'Error: no such plug-in',
  })
})
