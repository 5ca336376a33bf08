import type { Card } from '../../assistant/ReplyWriter.ts'
import { isNotDeleted } from '../../resources/trash.ts'
import type { World } from '../../World.ts'
import { coursesOf, plannedSecondsOf, readCourse, type Course, type Step } from './courses.ts'
import { speakSteps } from './speakSteps.ts'

interface Told {
  title: string
  category: string
  moves: readonly Partial<Step>[]
}

const COURSES = {
  neck: {
    title: '五分钟肩颈放松',
    category: '拉伸',
    moves: [
      { title: '肩膀绕环', durationSeconds: 40, instruction: '慢慢画圆，往后多一圈。' },
      { title: '颈侧拉伸', durationSeconds: 30, sets: 2, instruction: '头往一边倒，另一侧肩膀往下沉。' },
      { title: '扩胸', type: 'reps', reps: 12, durationSeconds: 3, instruction: '手肘往后，胸口打开。' },
      { title: '猫牛式', type: 'reps', reps: 10, durationSeconds: 4, instruction: '吸气抬头，呼气拱背。' },
      { title: '婴儿式', durationSeconds: 60, instruction: '额头点地，后背随着呼吸起伏。' },
    ],
  },
  back: {
    title: '十分钟腰背舒缓',
    category: '拉伸',
    moves: [
      { title: '站着转腰', durationSeconds: 60, instruction: '双手叉腰，慢慢画圆，疼就画小一点。' },
      { title: '猫牛式', type: 'reps', reps: 12, durationSeconds: 4, instruction: '吸气抬头，呼气拱背。' },
      { title: '抱膝', durationSeconds: 40, sets: 2, instruction: '躺下，把一条腿抱向胸口，再换另一条。' },
      { title: '躺着扭转', durationSeconds: 40, sets: 2, instruction: '膝盖倒向一边，肩膀不离开地面。' },
      {
        title: '臀桥',
        type: 'reps',
        reps: 12,
        durationSeconds: 4,
        instruction: '脚踩地，慢慢抬起臀部，再一节一节放下。',
      },
      { title: '坐姿前伸', durationSeconds: 60, sets: 2, instruction: '膝盖可以弯，后背往前拉长。' },
      { title: '婴儿式', durationSeconds: 90, instruction: '额头点地，后背随着呼吸起伏。' },
    ],
  },
  legs: {
    title: '十分钟腿脚舒缓',
    category: '拉伸',
    moves: [
      {
        title: '踮脚',
        type: 'reps',
        reps: 15,
        durationSeconds: 3,
        sets: 2,
        instruction: '扶着墙，慢慢踮起，再慢慢落下。',
      },
      { title: '推墙拉小腿', durationSeconds: 30, sets: 2, instruction: '手撑墙，后面那条腿伸直，脚跟踩住地。' },
      { title: '大腿前侧拉伸', durationSeconds: 30, sets: 2, instruction: '扶墙站稳，脚跟贴近臀部，再换另一条腿。' },
      { title: '转脚踝', durationSeconds: 40, sets: 2, instruction: '坐下，脚尖慢慢画圆，两个方向都转。' },
      { title: '坐姿前伸', durationSeconds: 60, instruction: '膝盖可以弯，够到哪里就停在哪里。' },
      { title: '靠墙抬腿', durationSeconds: 180, instruction: '躺下，两腿搭在墙上，什么也不用做。' },
    ],
  },
  body: {
    title: '十分钟轻声全身活动',
    category: '有氧',
    moves: [
      { title: '原地踏步', durationSeconds: 90, instruction: '膝盖抬高，脚轻轻落地。' },
      { title: '深蹲', type: 'reps', reps: 12, durationSeconds: 4, sets: 2, instruction: '像坐椅子，膝盖对着脚尖。' },
      {
        title: '推墙俯卧撑',
        type: 'reps',
        reps: 12,
        durationSeconds: 3,
        sets: 2,
        instruction: '手撑墙，身体一条直线。',
      },
      { title: '侧步摆臂', durationSeconds: 90, instruction: '左右各迈一步，手臂跟着打开，不用跳。' },
      { title: '卷腹', type: 'reps', reps: 12, durationSeconds: 3, sets: 2, instruction: '下背贴地，肩膀离地就行。' },
      { title: '平板支撑', durationSeconds: 30, sets: 2, instruction: '收紧肚子，腰不往下塌。' },
      { title: '前屈放松', durationSeconds: 40, instruction: '膝盖微弯，手臂和头自然垂下。' },
    ],
  },
} satisfies Record<string, Told>
export type CourseName = keyof typeof COURSES
export const COURSE_NAMES = Object.keys(COURSES) as [CourseName, ...CourseName[]]

/** Creates one of the prepared courses, ready to be started. */
export function createCourse(world: World, userId: string, name: CourseName = 'neck'): Card {
  const { title, category, moves }: Told = COURSES[name]
  const steps = moves.map((move) => ({ prepSeconds: 3, ...move })) as Step[]
  const fields = readCourse({ title, category, restSeconds: 10, steps })
  const course = coursesOf(world).insert(userId, fields)
  void speakSteps(world, userId, course.steps).then((spoken) => {
    const now = coursesOf(world).find(userId, course.id)
    // If the course was changed meanwhile, its announcements were recorded again then. The older recordings must not
    // replace the new ones.
    if (now?.updatedAt === course.updatedAt) coursesOf(world).update(now, { steps: spoken })
  })
  return cardOf(course)
}

/** Returns the existing course, or creates it if the user has none or has deleted it. */
export function offerCourse(world: World, userId: string, name: CourseName): Card {
  const known = coursesOf(world)
    .all(userId)
    .find((course) => course.title === COURSES[name].title && isNotDeleted(course))
  return known ? cardOf(known) : createCourse(world, userId, name)
}

const cardOf = (course: Course): Card => ({
  event: 'workout_created',
  card: { type: 'workout', id: course.id, ...courseFacts(course), coverUrl: null, mediaJobPending: false },
})

export const courseFacts = (course: Course) => ({
  title: course.title,
  category: course.category,
  stepCount: course.steps.length,
  plannedSeconds: plannedSecondsOf(course),
})
