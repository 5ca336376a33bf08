import { Phone } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { hasUserInteracted } from '@/core/activity/userInteraction'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { isNativeApp } from '@/core/platform/platform'
import { Button } from '@/ui/form/Button'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { StateNotice } from '@/ui/page/EmptyState'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { useCall } from '../call/CallStore'
import { CallScreen } from './CallScreen'

/** A call with the assistant. It lasts until the page is closed or the connection is lost. */
export function CallPage() {
  const isOnline = useOnlineStatus()
  const sessionId = new URLSearchParams(useSearch()).get('sessionId') || undefined
  const isConnecting = useCall(({ status }) => status === 'idle')
  // A link on another website may have opened this page. Then the microphone must stay off until the user presses a
  // button. In the phone app, no link from outside leads here.
  const [isWanted, setIsWanted] = useState(() => isNativeApp() || hasUserInteracted())
  const [phase, setPhase] = useState<'waiting' | 'calling' | 'cut'>('waiting')
  if (isOnline && isWanted && phase === 'waiting') setPhase('calling')
  // If the connection is lost during a call, the call has ended and this page closes soon. No new call must start if
  // the connection returns before that.
  if (!isOnline && phase === 'calling') setPhase(isConnecting ? 'waiting' : 'cut')
  if (isOnline && phase === 'calling') return <CallScreen sessionId={sessionId} />
  return (
    <CallFrame onBack={() => navigateBack(appRouter, { fallback: '/' })}>
      {isOnline && !isWanted ? (
        <StateNotice mark={<Phone size={36} strokeWidth={1.25} />} title="与管家语音通话" className="my-auto">
          <Button onClick={() => setIsWanted(true)}>打电话</Button>
        </StateNotice>
      ) : (
        <NeedsNetworkNotice
          feature="语音通话"
          description="通话需要联网；联网后再进入即可与管家语音通话。"
          className="my-auto"
        />
      )}
    </CallFrame>
  )
}

/** The page layout around a notice that is shown instead of a call. */
const CallFrame = ({ onBack, children }: { onBack: () => void; children: ReactNode }) => (
  <PageLayout
    fullHeight
    header={
      <>
        <MobilePageHeader sticky title="语音通话" onBack={onBack} />
        <DesktopPageHeader sticky title="语音通话" onBack={onBack} />
      </>
    }
  >
    {children}
  </PageLayout>
)
