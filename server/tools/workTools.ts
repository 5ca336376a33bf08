/** Tools for cloud tasks and projects: starting a task, and telling what was done and what is still open. */
import { z } from 'zod'
import { taskHref } from '../../src/cloudtasks/taskHref.ts'
import { quoted } from '../assistant/wording.ts'
import { describeJob, describeTask, threadsOf, type Job, type Thread } from '../cloudtasks/jobs.ts'
import { conversationsIn, turnsOf } from '../cloudtasks/projects/conversations.ts'
import { projectsOf, type Project } from '../cloudtasks/projects/projectRecords.ts'
import { withoutSkillSettings } from '../cloudtasks/roundPlan.ts'
import { creditsOf } from '../credits.ts'
import { remainingMedia } from '../media.ts'
import { propose } from '../proposals/proposals.ts'
import { naming, words } from './fields.ts'
import { tool } from './Tool.ts'

const PROJECTS = '/goals?seg=tasks&taskview=projects'
const taskLink = ({ root }: Thread) => `[${quoted(root.title)}](${taskHref(root.id)})`

export const proposeTask = tool({
  name: 'propose_cloud_task',
  description: '把要做成文件的事交给云任务，如报告、表格、网页，等用户确认',
  input: z.object({ title: naming, requirement: words.describe('全部要求。云任务看不到聊天，也看不到聊天里的文件') }),
  run({ world, userId, sessionId }, { title, requirement }) {
    const payload = { title, requirement, balance: creditsOf(world, userId).balance() }
    const operations = [{ type: 'propose_cloud_task', summary: `云任务${quoted(title)}`, payload }]
    const { id: proposalId } = propose(world, userId, { sessionId, operations })
    return { said: `${quoted(title)}要交给云任务来做。你点了同意，我就开始。`, proposalId }
  },
})

export const reviewTask = tool({
  name: 'review_task',
  description: '说说最近完成的云任务交付了什么，还有哪些在等你',
  input: z.object({}),
  run({ world, userId }) {
    const threads = threadsOf(world, userId).filter(({ root }) => !root.archivedAt)
    const ended = threads.find((thread) => describeTask(thread).status === 'done')
    const waiting = threads.filter((thread) => /^(failed|waiting_)/.test(describeTask(thread).status))
    const { latest } = ended ?? {}
    const files = remainingMedia(world, userId, latest?.artifactFileIds ?? []).map(({ filename }) => quoted(filename))
    const parts = [
      ended && `最近完成的是${taskLink(ended)}。`,
      ended && `当时要的是：${quoted(withoutSkillSettings(latest?.prompt ?? ended.root.title))}`,
      ended &&
        (files.length
          ? `交付了${files.join('、')}，打开看看合不合意，要改就在任务里接着说。`
          : '它没有交付文件，结果写在任务里。'),
      waiting.length &&
        `还有 ${waiting.length} 个要你看一眼：\n\n${waiting
          .slice(0, 5)
          .map((thread) => `- ${taskLink(thread)}`)
          .join('\n')}`,
    ]
    return { said: parts.filter(Boolean).join('\n\n') || '还没有完成的任务。' }
  },
})

const projectLink = ({ id, name }: Project) => `[${quoted(name)}](/project-detail?id=${encodeURIComponent(id)})`

export const reviewProject = tool({
  name: 'review_project',
  description: '说说一个工作区项目做到哪了，接下来可以做什么',
  input: z.object({ name: words.optional() }),
  run({ world, userId }, { name = '' }) {
    const projects = projectsOf(world)
      .all(userId)
      .filter(({ archivedAt }) => !archivedAt)
    if (!projects.length) return { said: `工作区里还没有项目，可以在[工作区](${PROJECTS})里建一个。` }
    const isNamed = (project: Project) => name && (project.name.includes(name) || name.includes(project.name))
    const project = projects.find(isNamed) ?? (projects.length === 1 ? projects[0] : undefined)
    if (!project) {
      const known = projects.slice(-5).map((each) => `- ${projectLink(each)}`)
      return {
        said: `${name ? `没有找到${quoted(name)}。` : ''}现在有这些项目，点开就能接着做：\n\n${known.join('\n')}`,
      }
    }
    const turns = conversationsIn(world, userId, project.id).flatMap((each) => turnsOf(world, each))
    const named = (wanted: (turn: Job) => boolean) =>
      turns.flatMap((turn) => (wanted(turn) ? quoted(turn.prompt ?? turn.title) : [])).slice(-3)
    const done = named((turn) => describeJob(turn).status === 'done')
    const open = named((turn) => describeJob(turn).status !== 'done')
    const parts = [
      `${projectLink(project)}：`,
      done.length > 0 && `最近做完的：${done.join('、')}。`,
      open.length
        ? `还没有完成的：${open.join('、')}，先把它收尾就能交付。`
        : '没有做到一半的事。下一步想要什么，在项目里写一句就开始。',
    ]
    return { said: parts.filter(Boolean).join('\n\n') }
  },
})
