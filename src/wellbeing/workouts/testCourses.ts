/*
 * Builds steps and courses for tests from fixed defaults, with the overrides spread last so that
 * they win.
 */
import type { WorkoutPlan, WorkoutStep } from '@/services/WorkoutApi'

/** Test data: a step of 30 seconds, and a course. */
export const testStep = (fields: Partial<WorkoutStep> = {}): WorkoutStep => ({
  id: 's',
  title: '深蹲',
  type: 'time',
  prepSeconds: 3,
  durationSeconds: 30,
  reps: null,
  sets: 1,
  restSeconds: null,
  instruction: null,
  aiDetail: null,
  voiceText: null,
  ...fields,
})

/**
 * Steps made without an `id` override share the id `s`, so a course that must tell them apart
 * needs explicit ids.
 */
export const testCourse = (steps: WorkoutStep[], fields: Partial<WorkoutPlan> = {}): WorkoutPlan => ({
  id: 'p',
  title: '课程',
  description: null,
  category: null,
  restSeconds: 15,
  coverFileId: null,
  rewardItemId: null,
  musicFileId: null,
  steps,
  ...fields,
})
