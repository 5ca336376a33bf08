import { appLogger } from '@/core/log/appLogger'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** What a tool of the assistant does on this device. It answers with a word for the user, or with none. */
export type DeviceTool = (args: Record<string, unknown>) => string | undefined | Promise<string | undefined>

const tools = new Map<string, () => Promise<DeviceTool>>()

/** Each feature brings its own; the code comes when the assistant first uses the tool. */
export function registerDeviceTool(name: string, load: () => Promise<DeviceTool>): void {
  tools.set(name, load)
}

/** Carries out what a tool asks of this device, and says so. It never fails. */
export async function runDeviceTool(name: string, data: unknown): Promise<void> {
  const load = tools.get(name)
  if (!load || !data || typeof data !== 'object') return
  try {
    const run = await load()
    const message = await run(data as Record<string, unknown>)
    if (message) earlyToast.info(message)
  } catch (failure) {
    appLogger.error('[Chat] 设备操作失败', { name, error: String(failure) })
    earlyToast.error('当前设备没有完成该操作')
  }
}
