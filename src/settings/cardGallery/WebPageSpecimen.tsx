import { Download, Maximize2 } from 'lucide-react'
import { CARD_STACK } from '@/chat/cards/CardParts'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { WebPageCardHeader } from '@/workspace/webpages/card/WebPageCardHeader'
import { WebPageCardPreview } from '@/workspace/webpages/card/WebPageCardPreview'

const PICTURE = `${import.meta.env.BASE_URL}demo/webpage-preview.svg`
const nothing = () => undefined

/** A copy of the web page card. The real one would request the page from the server, where it doesn't exist. */
export const WebPageSpecimen = ({ title }: { title: string }) => (
  <MessageCardShell inChat className={CARD_STACK}>
    <WebPageCardHeader
      title={title}
      rightSlot={
        <span className="flex gap-3 text-muted-foreground">
          <Download size={20} />
          <Maximize2 size={20} />
        </span>
      }
    />
    <WebPageCardPreview
      title={title}
      isDeleted={false}
      isLoading={false}
      hasFailed={false}
      screenshotUrl={PICTURE}
      onScreenshotLoad={nothing}
      onFullscreen={nothing}
    />
  </MessageCardShell>
)
