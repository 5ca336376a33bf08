import { useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { NeedsNetworkNotice } from '@/ui/overlays/offlineNotices'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { useCall } from '../call/CallStore'
import { CallScreen } from './CallScreen'

/** A call with the assistant. It lasts as long as the page is open and there is a link. */
export function CallPage() {
  const isOnline = useOnlineStatus()
  const sessionId = new URLSearchParams(useSearch()).get('sessionId') || undefined
  const isConnecting = useCall(({ status }) => status === 'idle')
  const [phase, setPhase] = useState<'waiting' | 'calling' | 'cut'>('waiting')
  if (isOnline && phase === 'waiting') setPhase('calling')
  // The call that the link has ended is on its way home. With the link back, another would begin by itself.
  if (!isOnline && phase === 'calling') setPhase(isConnecting ? 'waiting' : 'cut')
  if (isOnline && phase !== 'cut') return <CallScreen sessionId={sessionId} />
  return <CallOfflineScreen onBack={() => navigateBack(appRouter, { fallback: '/' })} />
}

const CallOfflineScreen = ({ onBack }: { onBack: () => void }) => (
  <PageLayout
    fullHeight
    header={
      <>
        <MobilePageHeader sticky title="语音通话" fallbackPath="/" onBack={onBack} />
        <DesktopPageHeader sticky title="语音通话" onBack={onBack} />
      </>
    }
  >
    <NeedsNetworkNotice
      feature="语音通话"
      description="通话需要联网；联网后再进入即可与管家语音通话。"
      className="my-auto"
    />
  </PageLayout>
)
