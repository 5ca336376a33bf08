/*
 * Wraps scrollable content and turns a pull at its top into navigation. usePullDown watches the
 * container and reports a phase and a distance. PullToVault moves the content by that distance and
 * PullIndicator shows the progress above it.
 */
import { ChevronDown, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { PULL_TRIGGER_DISTANCE, usePullDown, type Pull } from '@/ui/page/usePullDown'

interface PullToVaultProps {
  /**
   * Null until the parent's scrolling element is mounted.
   */
  scrollContainer: HTMLElement | null
  children: ReactNode
}

/** Opens the page of the private space when the user pulls the page down at its top. */
export function PullToVault({ scrollContainer, children }: PullToVaultProps) {
  // Both must be true for the gesture to be enabled, so a page or section that isn't active
  // doesn't navigate.
  const { pageActive, segmentActive } = usePageActivity()
  const pull = usePullDown({
    container: scrollContainer,
    enabled: pageActive && segmentActive,
    onPull: () => {
      appLogger.info('[Drive] 下拉手势触发，进入隐私空间')
      appRouter.push('/private')
    },
  })
  // At rest the wrapper gets no transform at all. Even a shift of 0px would make it the containing
  // block of fixed elements inside it. During a pull the content follows without a transition, and
  // in the other phases it glides for 260 ms.
  const isAtRest = pull.phase === 'rest'
  return (
    <div className="relative">
      {!isAtRest && <PullIndicator pull={pull} />}
      <div
        style={
          isAtRest
            ? undefined
            : {
                transform: `translateY(${pull.distance}px)`,
                transition: pull.phase === 'pulling' ? 'none' : 'transform 260ms cubic-bezier(0.22, 1, 0.36, 1)',
              }
        }
      >
        {children}
      </div>
    </div>
  )
}

/**
 * The hint moves half as far as the content: 40px of pull shift it by 20px. It fades in over the
 * first 24px, so 12px give an opacity of 0.5, and it is fully opaque while triggering.
 */
function PullIndicator({ pull: { distance, phase } }: { pull: Pull }) {
  const isTriggering = phase === 'triggering'
  const isReady = distance >= PULL_TRIGGER_DISTANCE
  return (
    <p
      role="status"
      style={{ opacity: isTriggering ? 1 : Math.min(1, distance / 24), transform: `translateY(${distance / 2}px)` }}
      className={cn(
        'absolute inset-x-0 top-0 flex items-center justify-center gap-1.5 text-xs text-muted-foreground',
        isReady && !isTriggering && 'text-primary',
      )}
    >
      {isTriggering ? (
        <LoaderCircle aria-hidden size={16} className="animate-spin text-primary" />
      ) : (
        <ChevronDown aria-hidden size={16} className={cn('transition-transform', isReady && 'rotate-180')} />
      )}
      {isTriggering ? '进入隐私空间…' : isReady ? '松开进入隐私空间' : '下拉进入隐私空间'}
    </p>
  )
}
