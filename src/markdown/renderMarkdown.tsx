import { createElement, Fragment, type ComponentType, type ReactNode } from 'react'
import { useWideContent } from '@/ui/useWideContent'
import { lastInline } from './closeOpenEmphasis'
import type { Token } from './parseMarkdown'
import { fadesWithin, type StreamFade } from './streamFades'
import { StreamFadeText } from './StreamFadeText'

/** The components that each markdown view provides itself. */
export interface MarkdownViews {
  inlineCode: ComponentType<{ code: string }>
  codeBlock: ComponentType<{ code: string; language: string }>
  image: ComponentType<{ src: string; alt: string }>
  link: ComponentType<{ href: string; text: string; children: ReactNode }>
  secret: ComponentType<{ secret: string }>
  /** Text that the server has put between `%%`. It may begin with attributes: `{id=…}`. */
  secretSpan: ComponentType<{ content: string }>
  /** A reference to a card, written in double brackets. */
  reference: ComponentType<{ reference: string }>
  /** Replaces normal paragraphs. `text` is the paragraph without markdown marks. */
  paragraph?: ComponentType<{ text: string; children: ReactNode }>
}

/** The text of parsed markdown, without marks and code. The `start` and `end` of a `StreamFade` are positions in it. */
export const leafText = (tokens: readonly Token[]): string =>
  tokens
    .map((token) => (token.type === 'text' ? token.content : token.children ? leafText(token.children) : ''))
    .join('')

/** Renders parsed markdown: nested tokens as HTML elements, and special content with the components in `views`. */
export function renderMarkdown(
  tokens: readonly Token[],
  views: MarkdownViews,
  fades: readonly StreamFade[] = [],
  hasCaret = false,
): ReactNode[] {
  const lastWords = hasCaret ? lastInline(tokens) : undefined
  let offset = 0
  let at = 0

  const children = (list: readonly Token[], from: number): [ReactNode[], number] => {
    const nodes: ReactNode[] = []
    let index = from
    while (index < list.length && list[index]!.nesting !== -1) {
      const token = list[index]!
      if (token.nesting === 1) {
        const [inner, end] = children(list, index + 1)
        nodes.push(element(token, inner, index, list))
        index = end + 1
      } else {
        nodes.push(<Fragment key={index}>{leaf(token)}</Fragment>)
        index += 1
      }
    }
    return [nodes, index]
  }

  const leaf = (token: Token): ReactNode => {
    switch (token.type) {
      case 'inline': {
        const [words] = children(token.children ?? [], 0)
        return token === lastWords ? [...words, <i key="caret" aria-hidden className="md-caret" />] : words
      }
      case 'text': {
        const within = fades.length ? fadesWithin(fades, offset, token.content.length) : []
        offset += token.content.length
        return <StreamFadeText text={token.content} fades={within} />
      }
      case 'softbreak':
      case 'hardbreak':
        return <br />
      case 'hr':
        return <hr />
      case 'code_inline':
        return <views.inlineCode code={token.content} />
      case 'fence':
      case 'code_block':
        return <views.codeBlock code={token.content.replace(/\n$/, '')} language={token.info.trim().split(/\s/)[0]!} />
      case 'image':
        return <views.image src={String(token.attrGet('src') ?? '')} alt={token.content} />
      case 'secret':
        return <views.secret secret={token.content} />
      case 'secret_span':
        return <views.secretSpan content={token.content} />
      case 'double_brackets':
        return <views.reference reference={token.content.trim()} />
      default:
        return token.content
    }
  }

  const element = (token: Token, inner: ReactNode[], key: number, list: readonly Token[]): ReactNode => {
    if (token.type === 'link_open')
      return (
        <views.link key={key} href={String(token.attrGet('href') ?? '')} text={linkText(list, key)}>
          {inner}
        </views.link>
      )
    // In a list without blank lines, the parser marks paragraphs as hidden: their text belongs directly to the item.
    if (token.hidden) return <Fragment key={key}>{inner}</Fragment>
    if (token.type === 'list_item_open') return listItem(token, key, inner)
    if (token.type === 'paragraph_open' && views.paragraph)
      return (
        <views.paragraph key={key} text={leafText(list.slice(key + 1, key + 2))}>
          {inner}
        </views.paragraph>
      )
    const align = /text-align:(\w+)/.exec(String(token.attrGet('style') ?? ''))?.[1]
    const start = token.attrGet('start')
    const props = {
      key,
      // The page already has a first-level heading, so headings in a text are one level lower.
      ...(token.type === 'heading_open' && { 'aria-level': Math.min(6, Number(token.tag[1]) + 1) }),
      ...(align && { style: { textAlign: align } }),
      ...(start !== null && { start: Number(start) }),
    }
    const drawn = createElement(token.tag, props, ...inner)
    return token.tag === 'table' ? <TableBox key={key}>{drawn}</TableBox> : drawn
  }

  const nodes: ReactNode[] = []
  while (at < tokens.length) {
    const [more, end] = children(tokens, at)
    nodes.push(<Fragment key={at}>{more}</Fragment>)
    at = end + 1
  }
  return nodes
}

function TableBox({ children }: { children: ReactNode }) {
  const scroller = useWideContent<HTMLDivElement>('表格，可以左右滚动')
  return (
    <div {...scroller} className="md-table">
      {children}
    </div>
  )
}

function linkText(list: readonly Token[], from: number): string {
  const end = list.findIndex((token, index) => index > from && token.type === 'link_close')
  return leafText(list.slice(from + 1, end))
}

/** A list item. If it is a task, it has a checkbox, which can't be ticked here. */
function listItem({ meta }: Token, key: number, inner: ReactNode[]): ReactNode {
  const isDone = (meta as { isDone?: boolean } | null)?.isDone
  if (isDone === undefined) return <li key={key}>{inner}</li>
  return (
    <li key={key} className="md-task" data-done={isDone || undefined}>
      <span role="img" aria-label={isDone ? '已完成' : '未完成'} className="md-task-box" />
      <div>{inner}</div>
    </li>
  )
}
