/** Builds the archive of an export: a page that works offline, the same texts as Markdown, and the files. */
import { TextReader, ZipWriter } from '@zip.js/zip.js'
import MarkdownIt from 'markdown-it'
import { findLinkDefinitions, removeLinkDefinitions } from '../../src/markdown/linkDefinitions.ts'
import { parseMarkdown } from '../../src/markdown/parseMarkdown.ts'
import { prepareMarkdown } from '../../src/markdown/prepareMarkdown.ts'
import { remainingMedia, type Media } from '../media.ts'
import type { World } from '../World.ts'
import type { ExportedEntry, ExportedSection } from './collectEntries.ts'

const { renderer, options, utils } = new MarkdownIt({ breaks: true })
const { escapeHtml } = utils
const { rules } = renderer
rules.secret = rules.secret_span = rules.double_brackets = (tokens, at) => escapeHtml(tokens[at]!.content)
rules.list_item_open = (tokens, at) => {
  const { meta } = tokens[at]! as { meta: { isDone: boolean } | null }
  return meta ? `<li>${meta.isDone ? '☑' : '☐'} ` : '<li>'
}
// Keeps only links to websites, e-mail addresses and phone numbers. In the archive, links to pages of the app don't
// work, and others could run scripts.
rules.link_open = (tokens, at) =>
  /^(https?|mailto|tel):/i.test(String(tokens[at]!.attrGet('href'))) ? renderer.renderToken(tokens, at, options) : '<a>'
const drawPicture = rules.image!
// Shows only the description of a picture whose URL begins with `//` or `file:`. On a page that is opened from the disk,
// such a URL can point to another computer in the network, which would be contacted as soon as the page opens.
rules.image = (tokens, at, ...rest) =>
  /^(https?:|data:image\/)/i.test(String(tokens[at]!.attrGet('src')))
    ? drawPicture(tokens, at, ...rest)
    : escapeHtml(tokens[at]!.content)

/** Renders Markdown as the app does. */
function drawMarkdown(text: string): string {
  const definitions = findLinkDefinitions(text)
  const prepared = prepareMarkdown(removeLinkDefinitions(text, definitions))
  return renderer.render(parseMarkdown(prepared, { definitions: definitions.join('\n') }), options, {})
}

/** A path that every system can unpack, whatever the name of the file. */
const pathOf = ({ id, filename }: Media): string => `files/${id}.${/\.(\w{1,16})$/.exec(filename)?.[1] ?? 'bin'}`

const drawFile = (media: Media): string => {
  const path = pathOf(media)
  if (media.mimeType.startsWith('image/')) return `<a href="${path}"><img src="${path}" alt="" loading="lazy"></a>`
  if (media.mimeType.startsWith('audio/')) return `<audio controls preload="none" src="${path}"></audio>`
  if (media.mimeType.startsWith('video/')) return `<video controls preload="none" src="${path}"></video>`
  return `<a href="${path}" download>${escapeHtml(media.filename)}</a>`
}

const STYLE = `
:root{color-scheme:light dark}
body{max-width:42rem;margin:0 auto;padding:2rem 1rem 6rem;font:16px/1.75 system-ui,"PingFang SC","Noto Sans SC",sans-serif}
nav{position:sticky;top:0;z-index:1;padding:.75rem 0;background:Canvas;display:flex;gap:1.25rem}
a{color:inherit}h2{margin-top:3rem}h3{font-size:.875rem;font-weight:400;opacity:.7;margin:0}
section{scroll-margin-top:5rem}
article{padding:1rem 0;border-top:1px solid color-mix(in srgb,CanvasText 15%,Canvas);overflow-wrap:anywhere}
pre,table{display:block;overflow-x:auto;overflow-wrap:normal}.plain{white-space:pre-wrap}
img,video{max-width:100%;max-height:24rem;border-radius:.5rem}audio{width:100%}ul{padding-left:1.25rem}
li>p:first-child{display:inline}`

function drawText({ text, isMarkdown }: ExportedEntry): string {
  try {
    if (isMarkdown) return drawMarkdown(text)
  } catch (failure) {
    // A text that can't be parsed must not end the export. It is shown as it was typed, as in the app.
    console.error('export', failure)
  }
  return text && `<p class="plain">${escapeHtml(text)}</p>`
}

const drawPage = (sections: readonly ExportedSection[], filesOf: (entry: ExportedEntry) => Media[]): string => {
  const drawEntry = (entry: ExportedEntry) =>
    `<article><h3>${escapeHtml(entry.title)}</h3>${drawText(entry)}${filesOf(entry).map(drawFile).join('\n')}</article>`
  return `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>岚汐记</title><style>${STYLE}</style>
<h1>岚汐记</h1>
<nav>${sections.map(({ type, label, entries }) => `<a href="#${type}">${label} ${entries.length}</a>`).join('')}</nav>
${sections.map(({ type, label, entries }) => `<section id="${type}"><h2>${label}</h2>${entries.map(drawEntry).join('\n') || '<p>这段时间没有内容</p>'}</section>`).join('\n')}
</html>`
}

const writeMarkdown = ({ label, entries }: ExportedSection, filesOf: (entry: ExportedEntry) => Media[]): string => {
  const link = (media: Media) =>
    `${media.mimeType.startsWith('image/') ? '!' : ''}[${media.filename}](${pathOf(media)})`
  const write = (entry: ExportedEntry) =>
    [`## ${entry.title}`, entry.text, ...filesOf(entry).map(link)].filter(Boolean).join('\n\n')
  return [`# ${label}`, ...entries.map(write)].join('\n\n')
}

/** Returns the archive as a stream, because an archive with videos may be too large for memory. */
export function buildArchive(
  world: World,
  userId: string,
  sections: readonly ExportedSection[],
): ReadableStream<Uint8Array> {
  const { readable, writable } = new TransformStream<Uint8Array, Uint8Array>()
  pack(world, userId, sections, writable).catch((failure: unknown) => writable.abort(failure).catch(() => {}))
  return readable
}

async function pack(
  world: World,
  userId: string,
  sections: readonly ExportedSection[],
  archive: WritableStream<Uint8Array>,
): Promise<void> {
  const filesOf = ({ fileIds }: ExportedEntry) => remainingMedia(world, userId, fileIds)
  const zip = new ZipWriter(archive, { useWebWorkers: false })
  const addText = (path: string, text: string) => zip.add(path, new TextReader(text))

  await addText('index.html', drawPage(sections, filesOf))
  for (const section of sections) await addText(`${section.label}.md`, writeMarkdown(section, filesOf))
  const files = new Map(sections.flatMap(({ entries }) => entries.flatMap(filesOf)).map((media) => [media.id, media]))
  for (const media of files.values()) {
    const size = await world.files.size(media.id)
    // Pictures, sounds and videos are already compressed.
    const level = /^(image|audio|video)\//.test(media.mimeType) ? 0 : undefined
    if (size !== undefined) await zip.add(pathOf(media), { readable: world.files.stream(media.id), size }, { level })
  }
  await zip.close()
}
