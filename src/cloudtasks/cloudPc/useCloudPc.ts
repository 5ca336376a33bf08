import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { usePolling } from '@/core/activity/usePolling'
import { CloudPcControl } from './CloudPcControl'
import { statusLook } from './cloudPcTexts'

const CHANGING_MS = 3_000
const STEADY_MS = 15_000

/** The state of the cloud PC, polled while the page is visible. */
export function useCloudPc(isActive: boolean) {
  const [control] = useState(() => new CloudPcControl())
  const state = useStore(control.store)
  useEffect(() => {
    if (!isActive) return undefined
    void control.load()
    return control.ignoreResponses
  }, [control, isActive])
  const { pc } = state
  const isChanging = statusLook(pc).isPassing || pc?.node?.updateStatus === 'updating'
  usePolling({
    enabled: isActive,
    intervalMs: isChanging ? CHANGING_MS : STEADY_MS,
    pollImmediately: false,
    onPoll: async () => control.load({ isBackground: true }),
  })
  return { control, ...state }
}
