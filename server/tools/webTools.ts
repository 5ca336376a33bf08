/** Tools with which a model searches the web and reads pages. They are offered only if a search engine is set. */
import { z } from 'zod'
import { badRequest } from '../http/errors.ts'
import { hasSent } from '../messages.ts'
import { truncate } from '../model/truncate.ts'
import type { Web } from '../services/connectWeb.ts'
import { words } from './fields.ts'
import { tool, type Tool } from './Tool.ts'

const MAX_CHARACTERS = 6000

const MAX_FOUND_URLS = 10_000

/**
 * The addresses that searches have found. The model may only open these and the ones that the user has sent. Otherwise,
 * a web page could tell the model to open an address that contains the user's data, and so get this data.
 */
const found = new Set<string>()

function rememberUrl(url: string): void {
  found.add(url)
  if (found.size > MAX_FOUND_URLS) found.delete(found.values().next().value!)
}

export const webTools = (web: Web): Tool[] => [
  tool({
    name: 'search_web',
    description:
      '上网查资料：外面的事、会变的事、你拿不准的事。再用 tell_page 读合适的网页。查的词里不写用户的私事；用到的网页，在回答里写成链接',
    input: z.object({ words: words.max(100) }),
    progress: ({ words: asked }) => `搜索「${asked}」`,
    async run(_, { words: asked }) {
      const { hits } = await web.search(asked)
      for (const { url } of hits) rememberUrl(url)
      return { said: hits.length ? '' : '没有查到，换个说法再试试。', data: hits }
    },
  }),
  tool({
    name: 'tell_page',
    description: '读一个网页：search_web 找到的，或者用户发来的',
    input: z.object({ url: words }),
    progress: ({ url }) => `读取 ${URL.canParse(url) ? new URL(url).hostname : url}`,
    async run({ world, userId }, { url }) {
      if (!found.has(url) && !hasSent(world, userId, url)) throw badRequest('只能读 search_web 找到的和用户发来的网页')
      const { text } = await web.read(url)
      if (!text) throw badRequest('这里没有能读的文字，可能是 PDF、图片，或者要登录')
      return { said: truncate(MAX_CHARACTERS, text) }
    },
  }),
]
