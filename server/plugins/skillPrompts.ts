/** What a model is told about skills: those that the user has written, and the built-in ones. */
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { findThread, type Job } from '../cloudtasks/jobs.ts'
import { truncate } from '../model/truncate.ts'
import { officialSkillsOf } from '../resources/officialSkills.ts'
import type { World } from '../World.ts'
import { userSkillsOf, type SkillFields } from './userSkills.ts'

type Skill = Omit<SkillFields, 'enabled'> & { enabled?: boolean }

export const skillsOf = (world: World, userId: string): Skill[] => [
  ...userSkillsOf(world).all(userId),
  ...officialSkillsOf(world),
]

const isOn = ({ enabled = true, body }: Skill): boolean => enabled && body !== ''
const whenOf = ({ whenToUse, description }: Skill): string => whenToUse || description

/** Limits how much of a prompt the skills can fill, because the steps of one skill can have 20,000 characters. */
const MAX_CHARACTERS = 8000

const skillStepsText = (skills: readonly Skill[]): string =>
  truncate(MAX_CHARACTERS, skills.map((skill) => `## ${skill.name}（${whenOf(skill)}）\n\n${skill.body}`).join('\n\n'))

/** For the chat: says when each skill should be used, without its steps. The tool `tell_skill` returns the steps. */
export function skillsPrompt(world: World, userId: string): string {
  const lines = skillsOf(world, userId).flatMap((skill) => (isOn(skill) ? `- ${skill.name}：${whenOf(skill)}` : []))
  return lines.length
    ? `用户的技能，后面是什么时候用。合得上就先用 tell_skill 看它的步骤，那些步骤要照着做：\n${lines.join('\n')}`
    : ''
}

/** The skills that the user has chosen for this message, with their steps. */
export function chosenSkillsPrompt({ world, turn }: ReplyWriter): string {
  const slugs = JSON.parse(turn.query.skillSlugs ?? '[]') as string[]
  const chosen = skillsOf(world, turn.userId).filter(({ slug }) => slugs.includes(slug))
  return chosen.length ? `用户为这句话选了技能，照它的步骤做：\n\n${skillStepsText(chosen)}` : ''
}

/** The skills that were chosen for the task, otherwise all that are switched on. */
export function skillsFor(world: World, { userId, id }: Job): Skill[] {
  const slugs = findThread(world, userId, id).root.skillSlugs
  return skillsOf(world, userId).filter((skill) => slugs?.includes(skill.slug) ?? isOn(skill))
}

/** For tasks that write a file. The model can't call `tell_skill` there, so the prompt contains the skills' steps. */
export function taskSkillsPrompt(world: World, job: Job): string {
  const skills = skillsFor(world, job)
  return skills.length
    ? `用户的技能，括号里是什么时候用。要求合上哪个，就照它的步骤写；合不上的不用管。\n\n${skillStepsText(skills)}`
    : ''
}
