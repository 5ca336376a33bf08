import { appLogger } from '@/core/log/appLogger'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** Carries out an assistant tool on this device. May return a message for the user. */
export type DeviceTool = (args: Record<string, unknown>) => string | undefined | Promise<string | undefined>

const tools = new Map<string, () => Promise<DeviceTool>>()

/** Features register their tools here. The code is loaded when the assistant uses the tool for the first time. */
export function registerDeviceTool(name: string, load: () => Promise<DeviceTool>): void {
  tools.set(name, load)
}

/** Runs a tool on this device and shows its message. Never rejects. */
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
