import { useState } from 'react'
import { keyValueStore } from '@/core/storage/keyValueStore'

/**
 * Storage key for whether this device uses the desktop layout, "1" or "0". The script that runs before the first paint
 * reads it too.
 */
export const PC_SHELL_KEY = 'velmorine:pc-shell'

/** The default for devices on which the user hasn't chosen a layout. */
export const PC_SHELL_BUILD_DEFAULT: boolean = import.meta.env.VITE_PC_SHELL !== '0'

interface PcShellFlag {
  enabled: boolean
  ready: boolean
}

/** Whether this device may use the desktop layout. The query parameter "pc=0" or "pc=1" changes it permanently. */
export function usePcShellFlag(): PcShellFlag {
  const [flag] = useState<PcShellFlag>(() => ({ enabled: readPcShell(), ready: true }))
  return flag
}

export const usePcShellEnabled = (): boolean => usePcShellFlag().enabled

function readPcShell(): boolean {
  const wish = new URLSearchParams(window.location.search).get('pc')
  if (wish === '1' || wish === '0') keyValueStore.write(PC_SHELL_KEY, wish)
  const choice = keyValueStore.read(PC_SHELL_KEY)
  return choice === '1' || (choice !== '0' && PC_SHELL_BUILD_DEFAULT)
}
