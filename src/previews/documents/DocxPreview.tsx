import { useEffect, useRef, useState, type ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isSafeLinkHref } from '@/core/navigation/safeLinks'
import { ArchiveTooLarge } from '@/media/files/readZipEntry'
import { cn } from '@/ui/cn'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { checkOfficeFile } from './checkOfficeFile'
import { replaceOfficeSymbols } from './officeSymbols'
import { unwrapWord, writePhoneticGuides } from './unwrapWord'
import docxStyles from './docx.css?inline'

const EMPTY_PICTURE = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/** A Word document on white pages that fit the screen. */
export function DocxPreview({ blob, tooLargeNotice }: { blob: Blob; tooLargeNotice?: ReactNode }) {
  const pages = useRef<HTMLDivElement>(null)
  const [state, setState] = useState<'loading' | 'ready' | 'too-large' | 'error'>('loading')
  useEffect(() => {
    let isCurrent = true
    drawDocument(blob).then(
      (drawn) => {
        if (!isCurrent) return
        showInShadowRoot(pages.current!, drawn)
        setState('ready')
      },
      (failure: unknown) => {
        if (!isCurrent) return
        appLogger.error('[FileMessage] docx preview failed', { error: failureText(failure) })
        setState(failure instanceof ArchiveTooLarge ? 'too-large' : 'error')
      },
    )
    return () => {
      isCurrent = false
    }
  }, [blob])
  if (state === 'too-large') return tooLargeNotice
  if (state === 'error') return <PreviewFailed text="Word 预览失败，请下载后查看" />
  return (
    <>
      {state === 'loading' && <PreviewSpinner />}
      <div className={cn('contain-content', state === 'loading' && 'hidden')}>
        <div ref={pages} />
      </div>
    </>
  )
}

/**
 * Shows the pages in a shadow root: a document contains its own styles, which must not affect the app. The element
 * around the shadow root keeps positioned content from covering the whole window.
 */
function showInShadowRoot(frame: HTMLElement, pages: readonly ChildNode[]): void {
  const tree = frame.shadowRoot ?? frame.attachShadow({ mode: 'open' })
  const fitting = document.createElement('style')
  fitting.textContent = docxStyles
  tree.replaceChildren(...pages, fitting)
}

/** Renders the document outside of the page and sanitises it, because a stranger's links may run scripts. */
async function drawDocument(blob: Blob): Promise<ChildNode[]> {
  await checkOfficeFile(blob)
  const { renderAsync } = await import('docx-preview')
  const page = document.implementation.createHTMLDocument().createElement('div')
  await renderAsync(await unwrapWord(blob), page, page, {
    inWrapper: true,
    breakPages: true,
    ignoreLastRenderedPageBreak: false,
    ignoreWidth: true,
    ignoreHeight: false,
    renderAltChunks: false,
    useBase64URL: true,
  })
  flowOldPictures(page)
  page
    // Empty sections are removed too. The renderer creates one between two page breaks in a row.
    .querySelectorAll(
      'script, iframe, object, embed, form, meta, link, img[src="null"], section:not(:has(> article > *))',
    )
    .forEach((element) => element.remove())
  for (const element of page.querySelectorAll('*')) {
    if (element.localName === 'style' && loadsSomething(element.textContent)) element.remove()
    for (const { name, value } of Array.from(element.attributes)) {
      const isLink = /(^|:)(href|action)$/i.test(name)
      const isUnsafe = isLink ? !value.startsWith('#') && !isSafeLinkHref(value) : loadsSomething(value)
      if (/^on/i.test(name) || isUnsafe) element.removeAttribute(name)
    }
  }
  for (const link of page.querySelectorAll('a[href]:not([href^="#"])')) {
    link.setAttribute('target', '_blank')
    link.setAttribute('rel', 'noopener noreferrer')
  }
  replaceOfficeSymbols(page)
  writePhoneticGuides(page)
  flowTextBoxes(page)
  emptyForeignPictures(page)
  return [...page.childNodes]
}

/** Whether a style loads a file from the web. The owner of that file would learn that the user reads the document. */
function loadsSomething(style: string): boolean {
  const plain = style.replace(/\\(?:([\da-f]{1,6})(?:\r\n|\s)?|(.))/gis, (_, code?: string, sign = '') =>
    code ? String.fromCharCode(parseInt(code, 16)) : sign,
  )
  return /@import|(image|image-set|src)\(|url\((?!["']?data:)/i.test(plain)
}

/**
 * Replaces the pictures of older documents, which are rendered as SVG, by image elements. The SVG would cover the text
 * on a narrow page, and the sanitiser would remove the address of its picture as an unsafe link.
 */
function flowOldPictures(page: HTMLElement): void {
  for (const drawn of page.querySelectorAll('svg > image')) {
    const drawing = drawn.parentElement!
    const picture = page.ownerDocument.createElement('img')
    picture.src = drawn.getAttribute('href') ?? ''
    picture.style.width = drawing.style.width
    drawing.replaceWith(picture)
  }
}

/** Replaces text boxes by normal blocks, because their fixed size would cover other text on a narrow page. */
function flowTextBoxes(page: HTMLElement): void {
  for (const drawing of page.querySelectorAll('svg:has(foreignObject)')) {
    const box = page.ownerDocument.createElement('div')
    for (const text of drawing.querySelectorAll('foreignObject')) box.append(...text.childNodes)
    drawing.replaceWith(box)
  }
}

/**
 * Formulas in older documents are WMF or EMF pictures, which browsers can't show. An empty picture keeps their space
 * without a broken-image icon.
 */
function emptyForeignPictures(page: HTMLElement): void {
  for (const picture of page.querySelectorAll<HTMLImageElement>('img[src*="wmf;" i], img[src*="emf;" i]'))
    picture.src = EMPTY_PICTURE
}
