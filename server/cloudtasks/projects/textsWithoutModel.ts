/** Without a model, the files of a project are written from the user's own words. */
import { escapeHtml, PAGE, pageOf, type FileKind } from '../fileKinds.ts'

const ASKING =
  /^(请|帮我|再|另)*(写|做(?!成)|新建|生成|画|列)?(出(?![差版]))?((一|两|几)?(页(?!面)|份|个(?!人(?!物)|性)|篇|张|段(?!落)|封(?!面)))?/

/** The topic of a request, such as "活动介绍" in "写一页活动介绍". */
export function topicOf(request: string): string {
  const [line = ''] = request.split(/[\n，。,]/)
  return line.replace(ASKING, '').slice(0, 24) || line
}

export const createText = (request: string, kind: FileKind): string =>
  kind === PAGE ? pageOf(topicOf(request), `<p>${escapeHtml(request)}</p>`) : `# ${topicOf(request)}\n\n${request}\n`

/**
 * The length of a heading is limited: in a text of megabytes with many unclosed <h1>, the search would block the server
 * for hours.
 */
const HEADINGS = [/(?<=^# ).+$/m, /(?<=<h1>).{0,500}?(?=<\/h1>)/]

/** A request to change the heading is carried out. Any other request is only added at the end of the text. */
export function changeText(text: string, request: string): string {
  const heading = HEADINGS.find((each) => each.test(text))
  const isHtml = text.startsWith('<')
  const [, title] = /标题(?:改成|改为|换成)[「“"]?(.{1,100}?)[」”"]?$/.exec(request) ?? []
  if (heading && title) return text.replace(heading, () => (isHtml ? escapeHtml(title) : title))
  if (heading && /标题.{0,20}短/.test(request))
    return text.replace(heading, (known) => known.slice(0, Math.ceil(known.length / 2)))
  return `${text}${isHtml ? `<p>${escapeHtml(request)}</p>` : `\n${request}`}\n`
}
