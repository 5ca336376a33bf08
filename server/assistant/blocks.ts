/** Pieces of user interface that 小汐 adds to an answer. */
import { randomUUID } from 'node:crypto'
import type { MessageFields } from '../messages.ts'
import type { ReplyWriter } from './ReplyWriter.ts'

export interface Element {
  type: string
  props: object
  children?: string[]
}
export interface Block {
  root: string
  elements: Record<string, Element>
  /** The content of the block as markdown, for places that can't show blocks. */
  words?: string
}

export const singleBlock = (type: string, props: object): Block => ({
  root: 'root',
  elements: { root: { type, props } },
})

/** A card with its parts below each other. A list of parts is shown in one row. */
export function cardBlock(title: string, subtitle: string, ...parts: (Element | Element[])[]): Block {
  const elements: Block['elements'] = { card: { type: 'Card', props: { title, subtitle }, children: [] } }
  const add = (key: string, part: Element | Element[]) => {
    if (!Array.isArray(part)) return void (elements[key] = part)
    const children = part.map((_, at) => `${key}-${at}`)
    elements[key] = { type: 'Stack', props: { direction: 'row' }, children }
    part.forEach((each, at) => (elements[children[at]!] = each))
  }
  parts.forEach((part, at) => {
    elements.card!.children!.push(`part-${at}`)
    add(`part-${at}`, part)
  })
  return { root: 'card', elements }
}

/** A preview of one of the user's own themes, with a button to apply it. */
export const themeBlock = (themeId: string, title: string): Block => singleBlock('AppTheme', { themeId, title })

/** Shows a question with sentences that the user can send with a tap. */
export const showChoice = (writer: ReplyWriter, question: string, options: readonly string[]): Promise<void> =>
  showBlock(writer, {
    ...singleBlock('ChatChoice', { question, options }),
    words: [question, ...options].join('\n- '),
  })

/** The text of a message, with the words of its blocks at their places. */
export const textWithBlocks = ({ content, uiSpec }: Partial<MessageFields>): string =>
  ((uiSpec ?? []) as { id: string; spec: Block }[]).reduce(
    (text, { id, spec }) => text.replace(`[[ui:${id}]]`, () => spec.words ?? ''),
    content ?? '',
  )

/** Adds a block at the present end of the reply's text. */
export async function showBlock(writer: ReplyWriter, block: Block): Promise<void> {
  const id = randomUUID()
  await writer.say(`\n\n[[ui:${id}]]\n\n`, { letters: 400 })
  writer.event('ui_start', { id })
  const lines = [
    ['/root', block.root],
    ['/elements', {}],
    ...Object.entries(block.elements).map(([key, element]) => [`/elements/${key}`, element]),
  ]
  for (const [path, value] of lines) {
    writer.event('ui_patch', { id, lines: [JSON.stringify({ op: 'add', path, value })] })
    await writer.wait(120)
  }
  writer.event('ui_done', { id, spec: block })
  writer.saveBlock(id, block)
}

export const showApproval = (writer: ReplyWriter, proposalId: string): Promise<void> =>
  showBlock(writer, singleBlock('OperationApproval', { proposalId }))
