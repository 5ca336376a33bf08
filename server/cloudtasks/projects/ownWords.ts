/** Without a model a file of a project is made of the user's own words. */
import { escapeHtml, PAGE, pageOf, type FileKind } from '../fileKinds.ts'

const ASKING =
  /^(请|帮我|再|另)*(写|做(?!成)|新建|生成|画|列)?(出(?![差版]))?((一|两|几)?(页(?!面)|份|个(?!人(?!物)|性)|篇|张|段(?!落)|封(?!面)))?/

/** "写一页活动介绍" is about "活动介绍". */
export function topicOf(request: string): string {
  const [line = ''] = request.split(/[\n，。,]/)
  return line.replace(ASKING, '').slice(0, 24) || line
}

export const beginText = (request: string, kind: FileKind): string =>
  kind === PAGE ? pageOf(topicOf(request), `<p>${escapeHtml(request)}</p>`) : `# ${topicOf(request)}\n\n${request}\n`

/** Within so many letters: a text of megabytes that only ever begins one would stop the server for hours. */
const HEADINGS = [/(?<=^# ).+$/m, /(?<=<h1>).{0,500}?(?=<\/h1>)/]

/** The heading is really changed; any other wish is added at the end. */
export function changeText(text: string, wish: string): string {
  const heading = HEADINGS.find((each) => each.test(text))
  const isHtml = text.startsWith('<')
  const [, title] = /标题(?:改成|改为|换成)[「“"]?(.{1,100}?)[」”"]?$/.exec(wish) ?? []
  if (heading && title) return text.replace(heading, () => (isHtml ? escapeHtml(title) : title))
  if (heading && /标题.{0,20}短/.test(wish))
    return text.replace(heading, (known) => known.slice(0, Math.ceil(known.length / 2)))
  return `${text}${isHtml ? `<p>${escapeHtml(wish)}</p>` : `\n${wish}`}\n`
}
