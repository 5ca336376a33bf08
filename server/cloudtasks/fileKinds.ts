/**
 * The kinds of files that a cloud task can write: how a model is asked for each, and how it is compiled from the user's
 * records if there is no model.
 */
import MarkdownIt from 'markdown-it'
import { picturesAsLinks } from '../model/placeholders.ts'
import type { World } from '../World.ts'
import { dateText, materialText, remarksOn, requestsText, type Material } from './material.ts'

export interface FileKind {
  extension: string
  mimeType: string
  /** What the model is asked to write. */
  about: string
  /** The language names that may follow "```" if the model wraps the file in a code block, as a pattern. */
  fence: string
  /**
   * Matches what files of this kind usually contain, such as a tag in a web page. If the model's text doesn't match, it
   * may be an answer to the user instead of the file.
   */
  sign: RegExp
  compile: (title: string, material: Material) => string
  /** The byte order mark at the start of the file. Without it, spreadsheet programs assume another encoding. */
  mark?: string
}

const STYLE = `body{max-width:40rem;margin:0 auto;padding:3rem 1.25rem;font:16px/1.8 sans-serif;color:#26313f;background:#f7f5f0}
h1{font-size:1.75rem}h2{margin-top:2.5rem;font-size:1.125rem}time{color:#6b7482;font-size:.875rem}
blockquote{margin:.25rem 0 1.25rem;white-space:pre-wrap;font-family:serif}`

export const { escapeHtml } = new MarkdownIt().utils

export const TEXT: FileKind = {
  extension: 'md',
  mimeType: 'text/markdown',
  about: '一篇 Markdown 文章',
  fence: 'markdown|md',
  sign: /^#/m,
  compile: (title, material) => [`# ${title}`, requestsText(material), materialText(material), ''].join('\n\n'),
}

export const PAGE: FileKind = {
  extension: 'html',
  mimeType: 'text/html',
  about: '一个完整的 HTML 网页，样式和脚本都写在里面，不引用外面的文件',
  fence: 'html',
  sign: /<\w/,
  compile(title, material) {
    const quote = (text: string) => `<blockquote>${escapeHtml(text.trim())}</blockquote>`
    const records = material.sections.map(({ label, entries }) => {
      const quotes = entries.map(({ day, text }) => `<time datetime="${day}">${dateText(day)}</time>${quote(text)}`)
      return `<section><h2>${label}</h2>${quotes.join('')}</section>`
    })
    const files = material.sent.map(({ name, text }) => `<h3>${escapeHtml(name)}</h3>${quote(text)}`)
    const parts = [
      ...remarksOn(material).map((remark) => `<p>${escapeHtml(remark)}</p>`),
      ...records,
      ...(files.length ? [`<section><h2>参考素材</h2>${files.join('')}</section>`] : []),
    ]
    return pageOf(title, parts.join(''), STYLE)
  },
}

const TABLE: FileKind = {
  extension: 'csv',
  mimeType: 'text/csv',
  about: '一张 CSV 表格，第一行是各列的名字',
  fence: 'csv',
  sign: /,[^\n]*\n[^\n]*,/,
  mark: '\ufeff',
  compile(_, { sections, closed, sent }) {
    const rows = [
      ...sent.map(({ name, text }) => [name, '', text.trim()]),
      ...sections.flatMap(({ label, entries }) => entries.map(({ day, text }) => [label, day, text.trim()])),
    ]
    const notes = closed.map((label) => [label, '', '这个任务的权限里关闭了它，没有读取'])
    const cell = (text: string) => `"${text.replaceAll('"', '""')}"`
    return `${[['类别', '日期', '内容'], ...rows, ...notes].map((row) => row.map(cell).join(',')).join('\r\n')}\r\n`
  },
}

/** `body` must be HTML, because it isn't escaped. */
export const pageOf = (title: string, body: string, style = ''): string =>
  `<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${escapeHtml(title)}</title>${style && `<style>${style}</style>`}
<h1>${escapeHtml(title)}</h1>
${body}
`

/** Lets a web page that a model has written load pictures from its own folder, but nothing from other addresses. */
const POLICY = `<meta http-equiv="Content-Security-Policy" content="default-src 'self' 'unsafe-inline' data:">`

/**
 * Matches a picture in Markdown. If it isn't written as `![…](…)` but for example as `![…][1]`, only the `![` is
 * matched. That is enough to turn the picture into a link. The pattern needs balanced brackets: otherwise the search
 * would read the rest of the file again for each `![](` that isn't closed.
 */
const PICTURE = /!\[(?:(?:[^[\]]|\[[^[\]]*\])*\]\((?:[^()]|\([^()]*\))*\))?/g

/**
 * Makes sure that a file written by a model loads nothing from other servers. Otherwise hidden instructions in an
 * attachment could make the model write the user's records into the URL of a picture, and opening the file would send
 * them there. In Markdown, pictures become links, except those that were in the file before the change (`draft`).
 */
export const withoutExternalResources = (text: string, kind: FileKind, draft = ''): string =>
  kind === PAGE
    ? text.replaceAll(POLICY, '').replace(/^(?:\s*<!doctype[^>]*>)?/i, (start) => start + POLICY)
    : text.replace(PICTURE, (picture) =>
        picture.endsWith(')') && draft.includes(picture) ? picture : picturesAsLinks(picture),
      )

/** With a model, slides and data reports (the skills 演示文稿 and 数据报告) are written as a web page, too. */
const wantsPage = ({ model }: World, request: string): boolean =>
  /html|网页|页面|落地页/i.test(request) || (!!model && /幻灯片|演示文稿|ppt|图表|数据报告/i.test(request))

export const requestedFileKind = (world: World, request: string): FileKind | undefined =>
  wantsPage(world, request) ? PAGE : /表格|csv|excel/i.test(request) ? TABLE : undefined

export const fileKindOf = (name: string): FileKind =>
  [PAGE, TABLE].find(({ extension }) => name.endsWith(`.${extension}`)) ?? TEXT

export const fileName = (title: string, { extension }: Pick<FileKind, 'extension'>): string =>
  `${title.replace(/[\\/:*?"<>|\s…]+/g, ' ').trim() || '任务结果'}.${extension}`
