/**
 * Locks the private space automatically. Timers stop while the device sleeps, so the app also checks the clock when the
 * user comes back.
 */
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { appLogger } from '@/core/log/appLogger'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { usePrivacyVaultStore } from './usePrivacyVaultStore'

const AFTER_LEAVING_MS = 60_000

let isTransferActive = false

/**
 * During a transfer, the space stays unlocked while the user is idle or on another page. It is still locked when the
 * token expires.
 */
export const setVaultTransferActive = (isActive: boolean): void => {
  isTransferActive = isActive
}

/** @public */
export const isVaultTransferActive = (): boolean => isTransferActive

/** Whether the space must be locked now, even if no timer has fired yet. */
export function isVaultLockDue(): boolean {
  const { isExpired, isIdleLocked } = usePrivacyVaultStore.getState()
  return isExpired() || (isIdleLocked() && !isTransferActive)
}

/** Returns true if the space was locked. */
export function lockVaultWhenDue(): boolean {
  const { unlocked, clear, touch } = usePrivacyVaultStore.getState()
  if ((isListening() || isWatching()) && !isVaultLockDue()) touch()
  if (!unlocked || !isVaultLockDue()) return false
  appLogger.info('[PrivacyVault] 自动锁定（过期或无操作）')
  clear()
  return true
}

let exitLock: { at: number; timer?: ReturnType<typeof setTimeout>; stopWatching: () => void } | undefined

/**
 * Called when the user leaves the page. The space is locked a minute later, or at once if the user also leaves the app.
 */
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

/**
 * Called when the user returns to the page. Locks the space if the user was away for too long. The timer may have
 * missed this while the device was asleep.
 */
export function returnToVault(): void {
  if (exitLock) lockAfterLeaving()
  cancelVaultExitLock()
}

/**
 * Whether a private recording is playing. Until it ends, the user can open other pages without locking the space,
 * because the audio player has its own page.
 */
function isListening(): boolean {
  const { isPlaying, current } = useAudioPlayerStore.getState()
  return isPlaying && !!current?.resolveUrl
}

/** Whether a private video may be playing. Such a video is decrypted on this device, so it has a blob URL. */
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
    // A user who listens to a long recording isn't idle.
    if (isListening()) touch()
    scheduleVaultExitLock()
  }
  // The timer has fired too early, because the device's clock was set back. Without a new timer the space would stay
  // unlocked.
  else waitForExitLock(exitLock)
}

window.addEventListener('vault:locked', cancelVaultExitLock)
