/** Searches the web for what the user's own records can't answer, before a model writes a file. */
import { z } from 'zod'
import { ApiError } from '../http/errors.ts'
import type { Model } from '../model/connectModel.ts'
import { generateJson } from '../model/generateJson.ts'
import { truncate } from '../model/truncate.ts'
import type { Hit } from '../services/connectWeb.ts'
import { todayPrompt } from '../userClock.ts'
import type { World } from '../World.ts'
import type { Job } from './jobs.ts'
import { createStep, type Step } from './roundPlan.ts'
import { addStep } from './steps.ts'

const MAX_SEARCHES = 3
const MAX_PAGES = 4
/** The most characters taken from all web pages together: the prompt needs room for the user's records, too. */
export const MAX_WEB_CHARACTERS = 4000

const SEARCHES = z.object({ searches: z.array(z.string().trim().min(1).max(100)) })
const PLANNING = `用户要一份文件，你来定先到网上查什么。只查外面的事：会变的、要核实的、你拿不准的。用户的日记、待办这些记录会另外给出，不用查；搜索的词里不写用户的私事。
只回答 JSON：{"searches": ["搜索的词"]}，最多 ${MAX_SEARCHES} 个。不用上网，就回答 {"searches": []}。`

interface LookedUp {
  /** The texts of the web pages, and the remarks. They are part of the prompt of the model that writes the file. */
  told: string
  /** Tells the user which web pages were read, and which searches brought nothing. */
  remarks: string[]
}

export async function researchOnWeb(
  world: World,
  model: Model,
  job: Job,
  requests: string,
  stopped: AbortSignal,
): Promise<LookedUp> {
  const { web } = world
  if (!web) return { told: '', remarks: [] }

  async function ask<Answer extends { bytesOut: number }>(step: Step, host: string, asking: Promise<Answer>) {
    const answer = await asking.catch(ignoreApiError)
    addStep(world, job, { ...step, host, bytesOut: answer?.bytesOut })
    stopped.throwIfAborted()
    return answer
  }

  const instructions = todayPrompt(world, job.userId) + PLANNING
  const plan = await generateJson(model, { instructions, requests }, SEARCHES, stopped).catch(ignoreApiError)
  const searches = plan?.searches.slice(0, MAX_SEARCHES) ?? []
  const isOpen = job.course!.permissions.egressMode === 'open'
  const pages: (Hit & { text: string })[] = []
  /** Why a search brought nothing. Without the reasons, the writing model would claim that there is no information. */
  const missed: string[] = []
  for (const words of searches) {
    const searching = createStep(`查「${words}」`, 'web_search', 'web')
    const found = isOpen ? await ask(searching, web.host, web.search(words)) : undefined
    const known = pages.length
    const others = found?.hits.filter(({ url }) => !pages.some((page) => page.url === url)) ?? []
    for (const hit of others.slice(0, MAX_PAGES / searches.length)) {
      const { hostname } = new URL(hit.url)
      const page = await ask(createStep(`读 ${hostname}`, 'web_fetch', 'web'), hostname, web.read(hit.url))
      if (page?.text) pages.push({ ...hit, text: page.text })
    }
    if (pages.length > known) continue
    const reason = !isOpen
      ? '这个任务的权限不让它上网，没有查'
      : !found
        ? '搜索服务没有答，没有查'
        : found.hits.length
          ? '查到了网页但打不开，没有读成'
          : '网上没有查到'
    missed.push(`${reason}「${words}」。`)
  }
  addStep(world, job, createStep('动笔写', 'write_file'))

  const linkTo = ({ title, url }: Hit) => `[${title.replace(/[[\]]/g, ' ')}](${url})`
  const remarks = [
    ...(pages.length ? [`查了 ${pages.map(linkTo).join('、')}。`] : []),
    ...missed,
    ...(plan ? [] : ['没有上网查：模型没有说清要查什么。']),
  ]
  const texts = pages.map(
    (page) => `## 网页 ${linkTo(page)}\n\n${truncate(MAX_WEB_CHARACTERS / pages.length, page.text)}`,
  )
  return { told: [...texts, ...remarks].join('\n\n'), remarks }
}

/** Ignores a failed search, which must not fail the whole task. */
function ignoreApiError(failure: unknown): undefined {
  if (!(failure instanceof ApiError)) throw failure
}
