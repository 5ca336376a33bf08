import { ArrowUpRight } from 'lucide-react'
import { useState, type MouseEvent, type ReactNode } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isSafeLinkHref, isTelHref } from '@/core/navigation/safeLinks'
import { LinkAnchor } from '@/markdown/links/LinkAnchor'
import { openExternalLink } from '@/shell/navigation/useOpenExternalLink'
import { lazySheet } from '@/ui/overlays/lazySheet'
import { resolveAppLink, themePreviewIdOf } from './appLinks'
import { PhoneLink } from './links/PhoneLink'
import { InlineCode } from './MarkdownCode'

const ThemePreviewLoader = lazySheet(async () => (await import('@/shell/theme/ThemePreviewSheet')).ThemePreviewLoader)

interface LinkProps {
  href: string
  text: string
  children: ReactNode
}

const stopEvent = (event: MouseEvent): void => {
  event.preventDefault()
  event.stopPropagation()
}

/** A link in a text outside the chat. */
export function MarkdownLink({ href, children }: LinkProps) {
  if (!isSafeLinkHref(href)) return <span>{children}</span>
  if (isTelHref(href)) return <PhoneLink href={href}>{children}</PhoneLink>
  return (
    <a href={href} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  )
}

/** A web link that opens in a new tab on desktops, and in the app's own browser page on phones. */
export function MarkdownInternalLink(props: LinkProps) {
  const { href, children } = props
  if (!isSafeLinkHref(href) || isTelHref(href)) return <MarkdownLink {...props} />
  const open = (event: MouseEvent) => {
    stopEvent(event)
    openExternalLink(href)
  }
  return (
    <a href={href} onClick={open}>
      {children}
    </a>
  )
}

/** A link in a reply. It leads to a page of the app or to the web. */
export function AppAwareLink(props: LinkProps) {
  const target = resolveAppLink(props.href)
  if (!target) return <LinkAnchor {...props} />
  const open = (event: MouseEvent) => {
    event.stopPropagation()
    // With these keys the browser opens the link in a new tab or window.
    if (event.metaKey || event.ctrlKey || event.shiftKey) return
    event.preventDefault()
    appRouter.push(target.href)
  }
  return (
    <a href={target.href} onClick={open}>
      {props.children}
    </a>
  )
}

/** Inline code. If it is the path of one of the app's pages, it is shown as a button that opens the page. */
export function AppLinkInlineCode({ code }: { code: string }) {
  const [themeId, setThemeId] = useState<string>()
  const target = resolveAppLink(code)
  if (!target) return <InlineCode code={code} />
  const open = (event: MouseEvent) => {
    stopEvent(event)
    const id = themePreviewIdOf(target.href)
    if (id) setThemeId(id)
    else appRouter.push(target.href)
  }
  return (
    <>
      <button type="button" className="md-app-link" onClick={open}>
        {target.label}
        <ArrowUpRight size={12} aria-hidden />
      </button>
      {themeId && <ThemePreviewLoader themeId={themeId} onClose={() => setThemeId(undefined)} />}
    </>
  )
}
