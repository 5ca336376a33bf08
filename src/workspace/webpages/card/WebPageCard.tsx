import { Download, Maximize2 } from 'lucide-react'
import { useState } from 'react'
import { CARD_STACK } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { useOpenWebPage } from '@/previews/webpages/webPageLinks'
import { useBusy } from '@/ui/form/useBusy'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { useWebPageCardContent, type WebPageCardData } from './useWebPageCardContent'
import { WebPageCardHeader } from './WebPageCardHeader'
import { WebPageCardPreview } from './WebPageCardPreview'

/** A chat card with a preview of a web page that the assistant generated. */
export function WebPageCard({ card: data, inChat }: ChatCardProps<WebPageCardData>) {
  const { token, title = '' } = data
  const content = useWebPageCardContent(data)
  const { isDeleted, html } = content
  const [isOpen, setOpen] = useState(true)
  const { run } = useBusy()
  const openPage = useOpenWebPage()
  const openFull = () => openPage({ token, title })
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <WebPageCardHeader
        title={title}
        isDeleted={isDeleted}
        isOpen={isOpen}
        onToggle={() => setOpen(!isOpen)}
        rightSlot={
          <span className="-my-2 flex">
            {html && (
              <HeaderIconButton
                ariaLabel="下载 HTML"
                title="下载 HTML"
                onClick={() => void run(() => exportHtmlFile(title || 'ai-generated-page', html), '下载失败，请重试')}
              >
                <Download />
              </HeaderIconButton>
            )}
            <HeaderIconButton ariaLabel="全屏查看" title="全屏查看" onClick={openFull}>
              <Maximize2 />
            </HeaderIconButton>
          </span>
        }
      />
      {(isOpen || isDeleted) && <WebPageCardPreview title={title} {...content} onFullscreen={openFull} />}
    </MessageCardShell>
  )
}
