import { Link2 } from 'lucide-react'
import { useContext, useRef, type ClipboardEvent, type MouseEvent, type ReactNode } from 'react'
import { isSafeLinkHref, isTelHref } from '@/core/navigation/safeLinks'
import { PhoneLink } from '@/markdown/links/PhoneLink'
import { openExternalLink } from '@/shell/navigation/useOpenExternalLink'
import { cn } from '@/ui/cn'
import { getUrlHostname, isBareUrlLink } from './linkAddresses'
import { LinkDisplayContext } from './LinkDisplayContext'
import { useLinkTitle } from './useLinkTitle'

/** If the pointer moved further than this, the user was selecting text. Clicks may move it a little. */
const SLOP_PX = 5

interface LinkAnchorProps {
  href: string
  text: string
  children: ReactNode
}

/**
 * A link in a reply. A bare URL is shown as its page's title. The icon switches the whole message between titles and
 * URLs.
 */
export function LinkAnchor({ href, text, children }: LinkAnchorProps) {
  if (!isSafeLinkHref(href)) return <span>{children}</span>
  if (isTelHref(href)) return <PhoneLink href={href}>{children}</PhoneLink>
  return (
    <WebLink href={href} text={text}>
      {children}
    </WebLink>
  )
}

function WebLink({ href, text, children }: LinkAnchorProps) {
  const isBare = isBareUrlLink(text, href)
  const { title, loading } = useLinkTitle(isBare ? href : '')
  const isHttps = /^\s*https:/i.test(href)
  const pressedAt = useRef(0)
  const open = (event: MouseEvent) => {
    // Dragging the mouse over the link's text to select it also ends with a click, which must not open the link. If the
    // drag begins at the first letter, browsers select nothing, so the distance of the drag is checked too.
    const isDragged = event.detail > 0 && Math.abs(event.clientX - pressedAt.current) > SLOP_PX
    const isSelecting = isDragged || selectionWithin(event.currentTarget) !== undefined
    if (!isHttps && !isSelecting) return
    event.preventDefault()
    event.stopPropagation()
    if (!isSelecting) openExternalLink(href.trim())
  }
  return (
    // Not draggable, so that a drag selects the link's text.
    <a
      href={href}
      title={href}
      draggable={false}
      className="cursor-text"
      onPointerDown={({ clientX }) => (pressedAt.current = clientX)}
      onClick={open}
      {...(!isHttps && { target: '_blank', rel: 'noopener noreferrer' })}
    >
      <LinkContent {...{ href, isBare, title, loading, children }} />
    </a>
  )
}

interface LinkContentProps {
  href: string
  isBare: boolean
  title: string
  loading: boolean
  children: ReactNode
}

function LinkContent({ href, isBare, title, loading, children }: LinkContentProps) {
  const { showUrl, toggleShowUrl } = useContext(LinkDisplayContext)
  const host = getUrlHostname(href)
  const hasTitle = title && title !== href && title !== host
  const label = hasTitle ? `${title} · ${host}` : loading ? host : href
  const toggle = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    toggleShowUrl()
  }
  return (
    <>
      <button
        type="button"
        aria-hidden
        tabIndex={-1}
        title={showUrl ? '显示标题' : '显示完整地址'}
        className={cn(
          'mr-0.5 inline-flex cursor-pointer align-[-0.125em] text-muted-foreground',
          showUrl && 'text-primary',
        )}
        onClick={toggle}
      >
        <Link2 size={14} />
      </button>
      {isBare && !showUrl && label !== href ? (
        <span className="select-text" onCopy={copySelection}>
          {label}
        </span>
      ) : (
        <span className={cn('select-text', showUrl && 'break-all')}>{children}</span>
      )}
    </>
  )
}

/** Copies only the selected part of a title, without the link around it. */
function copySelection(event: ClipboardEvent<HTMLElement>): void {
  const selected = selectionWithin(event.currentTarget)
  if (selected === undefined) return
  event.preventDefault()
  event.clipboardData.setData('text/plain', selected)
}

/** The selected text, if the whole selection is inside the element. */
function selectionWithin(element: Element): string | undefined {
  const selection = document.getSelection()
  if (!selection || selection.isCollapsed) return undefined
  return element.contains(selection.getRangeAt(0).commonAncestorContainer) ? selection.toString() : undefined
}
