/** When the private space locks by itself. Timers sleep with the device, so every look goes by the clock. */
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { appLogger } from '@/core/log/appLogger'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { usePrivacyVaultStore } from './usePrivacyVaultStore'

const AFTER_LEAVING_MS = 60_000

let isTransferActive = false

/** A running transfer holds off the locks for idleness and for leaving, never the token's end. */
export const setVaultTransferActive = (isActive: boolean): void => {
  isTransferActive = isActive
}

/** @public */
export const isVaultTransferActive = (): boolean => isTransferActive

/** Whether its time is over, though no timer may have said so yet. */
export function isVaultLockDue(): boolean {
  const { isExpired, isIdleLocked } = usePrivacyVaultStore.getState()
  return isExpired() || (isIdleLocked() && !isTransferActive)
}

/** True when it has locked. */
export function lockVaultWhenDue(): boolean {
  const { unlocked, clear, touch } = usePrivacyVaultStore.getState()
  if ((isListening() || isWatching()) && !isVaultLockDue()) touch()
  if (!unlocked || !isVaultLockDue()) return false
  appLogger.info('[PrivacyVault] 自动锁定（过期或无操作）')
  clear()
  return true
}

let exitLock: { at: number; timer?: ReturnType<typeof setTimeout>; stopWatching: () => void } | undefined

/** The user has left the space: it locks a minute later, or as soon as they leave the app too. */
export function scheduleVaultExitLock(): void {
  cancelVaultExitLock()
  if (!usePrivacyVaultStore.getState().unlocked) return
  exitLock = { at: Date.now() + AFTER_LEAVING_MS, stopWatching: AppActivityStore.subscribe(lockAfterLeaving) }
  waitForExitLock(exitLock)
}

function waitForExitLock(lock: NonNullable<typeof exitLock>): void {
  const { expiresAt } = usePrivacyVaultStore.getState()
  clearTimeout(lock.timer)
  lock.timer = setTimeout(lockAfterLeaving, Math.min(lock.at, expiresAt! + 1) - Date.now())
}

export function cancelVaultExitLock(): void {
  clearTimeout(exitLock?.timer)
  exitLock?.stopWatching()
  exitLock = undefined
}

/** The user is back. Who was away for too long finds it locked, also when the timer slept. */
export function returnToVault(): void {
  if (exitLock) lockAfterLeaving()
  cancelVaultExitLock()
}

/** The player has a page of its own: while it plays a private recording, the user has not gone away. */
function isListening(): boolean {
  const { isPlaying, current } = useAudioPlayerStore.getState()
  return isPlaying && !!current?.resolveUrl
}

/** The page's own videos are decrypted, and have addresses in memory. */
const isWatching = (): boolean =>
  [...document.querySelectorAll('video')].some(({ paused, currentSrc }) => !paused && currentSrc.startsWith('blob:'))

function lockAfterLeaving(): void {
  const { unlocked, isExpired, clear, touch } = usePrivacyVaultStore.getState()
  if (!exitLock || !unlocked) return cancelVaultExitLock()
  const isAway = !AppActivityStore.getSnapshot().foreground || (Date.now() >= exitLock.at && !isListening())
  if (isExpired() || (isAway && !isTransferActive)) {
    appLogger.info('[PrivacyVault] 退出页面满 1 分钟，自动锁定')
    clear()
  } else if (Date.now() >= exitLock.at) {
    // Listening to a long recording is not being idle.
    if (isListening()) touch()
    scheduleVaultExitLock()
  }
  // The device's clock was set a little back meanwhile: without another timer the space would stay open.
  else waitForExitLock(exitLock)
}

window.addEventListener('vault:locked', cancelVaultExitLock)
