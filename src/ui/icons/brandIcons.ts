import { createBrandIcon } from './createBrandIcon'
import { box, circle, sparkle, star } from './iconShapes'

/*
 * Rules for all icons: draw between 4 and 20 of the 24 px grid, show one idea, use at most one star, and leave gaps
 * that are still visible at 20 px.
 */

// ── The app's main areas: most of these icons have a gold star ──

export const VelmorineAssistant = createBrandIcon('VelmorineAssistant', [
  ['soft', 'M14.3 4.6a8.3 8.3 0 1 0 5.6 7.2'],
  ['lavender', 'M6.6 12.3c1.5-1.5 3-1.5 4.5 0s3 1.5 4.5 0', { strokeWidth: 1.3 }],
  ['lavender', 'M8.6 16c.9-.9 1.9-.9 2.8 0s1.9.9 2.8 0', { strokeWidth: 1.3 }],
  ['gold', star(18.6, 6.2, 2.7)],
])

export const VelmorineMemory = createBrandIcon('VelmorineMemory', [
  ['line', 'M7.4 7V6.2A2.2 2.2 0 0 1 9.6 4h8.2A2.2 2.2 0 0 1 20 6.2v8.2a2.2 2.2 0 0 1-2.2 2.2H17'],
  ['soft', box(4, 7.4, 12.6, 12.6, 2.6)],
  ['lavender', 'M7.4 16.6h3.2'],
  ['gold', star(10.3, 12, 2.7)],
])

export const VelmorineAction = createBrandIcon('VelmorineAction', [
  ['line', 'M6.2 20.2V4.2'],
  ['soft', 'M6.2 5.2c3.6-1.9 6.4 1.7 11.6 0v8.2c-5.2 1.7-8-1.9-11.6 0'],
  ['lavender', 'M3.8 20.2h4.8'],
  ['lavender', 'M12 20.2h.01M15.4 20.2h.01M18.8 20.2h.01'],
])

export const VelmorineConstellation = createBrandIcon('VelmorineConstellation', [
  ['faint', 'M4 19.4c6.2 1.8 12.4.2 16-4.4'],
  ['lavender', 'M6 14.6l4.4-5.2 5 3.6 2.4-5'],
  ['paper', circle(5.4, 15.2, 1.8)],
  ['paper', circle(10.6, 9, 1.8)],
  ['paper', circle(15.4, 13.2, 1.8)],
  ['gold', star(18.3, 5.8, 2.7)],
])

export const VelmorineNote = createBrandIcon('VelmorineNote', [
  ['soft', 'M14.6 4H7.2A2.2 2.2 0 0 0 5 6.2v11.6A2.2 2.2 0 0 0 7.2 20h9.6a2.2 2.2 0 0 0 2.2-2.2V8.4z'],
  ['line', 'M14.4 4.2v2.4a2 2 0 0 0 2 2h2.4'],
  ['lavender', 'M8.4 12.4h7.2M8.4 15.9h4.4'],
])

export const VelmorineDiary = createBrandIcon('VelmorineDiary', [
  ['soft', box(5, 4, 14, 16, 2)],
  ['line', 'M8.4 4v16'],
  ['lavender', 'M13 4v5.2l1.7-1.3 1.7 1.3V4'],
  ['gold', star(13.8, 15, 2.4)],
])

export const VelmorineProfile = createBrandIcon('VelmorineProfile', [
  ['soft', circle(12, 8.2, 3.9)],
  ['soft', 'M4.8 20c.5-4 3.3-6.2 7.2-6.2s6.7 2.2 7.2 6.2'],
  ['lavender', 'M9.6 20h4.8'],
])

export const VelmorineInsight = createBrandIcon('VelmorineInsight', [
  ['soft', 'M8.5 14.9a6.2 6.2 0 1 1 7 0c-.7.6-1 1.4-1 2.4h-5c0-1-.3-1.8-1-2.4z'],
  ['lavender', 'M10 20.2h4'],
  ['gold', star(12, 9.8, 2.5)],
])

/** A road with its milestones, and the next one ahead. */
export const VelmorineTrack = createBrandIcon('VelmorineTrack', [
  ['lavender', 'M6 19h9a3.5 3.5 0 0 0 0-7H9a3.5 3.5 0 0 1 0-7h4.6'],
  ['paper', circle(6, 19, 1.8)],
  ['paper', circle(12, 12, 1.8)],
  ['gold', star(17.2, 5.2, 2.7)],
])

export const VelmorineGoal = createBrandIcon('VelmorineGoal', [
  ['soft', circle(12, 12, 8.2)],
  ['lavender', circle(12, 12, 5.2)],
  ['gold', star(12, 12.1, 2.5)],
])

export const VelmorineProject = createBrandIcon('VelmorineProject', [
  ['soft', 'M4 7.2a2 2 0 0 1 2-2h3.6l2.2 2.5H18a2 2 0 0 1 2 2v7.5a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2z'],
  ['lavender', 'M7.2 15.9h2.6'],
  ['gold', star(14.9, 13.5, 2.6)],
])

/** A magic wand, for the assistant's skills. */
export const VelmorineSkill = createBrandIcon('VelmorineSkill', [
  ['soft', 'M12.6 9.2l2.2 2.2-8.4 8.4a1.55 1.55 0 0 1-2.2-2.2z'],
  ['lavender', 'M8 4.4v3.2M6.4 6H9.6M18.6 14.6v3.2M17 16.2h3.2'],
  ['gold', star(17, 7, 3)],
])

// ── Tools and habits: shapes tinted with the text colour ──

export const VelmorineTodo = createBrandIcon('VelmorineTodo', [
  ['tint', box(4.4, 4.4, 15.2, 15.2, 4)],
  ['lavender', 'M8.4 12.3l2.6 2.6 4.8-5.4'],
])

const CLOUD = 'M7.3 18.8a4.3 4.3 0 0 1-.5-8.6 5.6 5.6 0 0 1 10.7-.5 4.6 4.6 0 0 1-.8 9.1z'

export const VelmorineTask = createBrandIcon('VelmorineTask', [
  ['tint', CLOUD],
  ['lavender', 'M9.4 14.2l1.9 1.9 3.5-3.8'],
])

export const VelmorineDrive = createBrandIcon('VelmorineDrive', [
  ['tint', CLOUD],
  ['lavender', 'M12 16.2v-4.6M9.9 13.4l2.1-2 2.1 2'],
])

export const VelmorineConnection = createBrandIcon('VelmorineConnection', [
  ['line', 'M10.3 13.7a3.7 3.7 0 0 0 5.3.2l2.8-2.8a3.7 3.7 0 0 0-5.3-5.3l-1.4 1.4'],
  ['lavender', 'M13.7 10.3a3.7 3.7 0 0 0-5.3-.2l-2.8 2.8a3.7 3.7 0 0 0 5.3 5.3l1.4-1.4'],
  ['dot', sparkle(18.4, 17.8, 2), { stroke: 'currentColor', strokeWidth: 1 }],
])

export const VelmorineGroup = createBrandIcon('VelmorineGroup', [
  ['lavender', 'M15.4 5.4a3.2 3.2 0 0 1 0 6M17.4 14.4c1.8.7 2.9 2.3 3.2 4.8'],
  ['tint', circle(9.4, 8.4, 3.3)],
  ['tint', 'M3.4 19.2c.4-3.5 2.7-5.4 6-5.4s5.6 1.9 6 5.4'],
])

/** A seedling, for the growth system. */
export const VelmorineSystem = createBrandIcon('VelmorineSystem', [
  ['tint', 'M12 13.2c0-3.8-2.6-6.2-7.6-6.2 0 4.2 2.6 6.6 7.6 6.2z'],
  ['tint', 'M12 10.8c0-3.9 2.5-6.6 7.6-6.8 0 4.6-2.6 7.2-7.6 6.8z'],
  ['line', 'M12 10.8v9'],
  ['lavender', 'M7.6 19.8h8.8'],
])

export const VelmorineFocus = createBrandIcon('VelmorineFocus', [
  ['tint', circle(12, 13, 7.2)],
  ['line', 'M9.8 3.4h4.4M12 3.4v2.4'],
  ['lavender', 'M12 9.2V13l2.6 1.8'],
])

/** A pin at the end of a dotted route. */
export const VelmorineMap = createBrandIcon('VelmorineMap', [
  ['tint', 'M14.6 15.4c-3.2-2.7-4.8-4.9-4.8-7.2a4.8 4.8 0 0 1 9.6 0c0 2.3-1.6 4.5-4.8 7.2z'],
  ['lavender', circle(14.6, 8.2, 1.6)],
  ['lavender', 'M14.6 18.8c-3.4 2.2-10 1.6-10-2 0-2 1.6-3.2 3.6-3.4', { strokeDasharray: '1 3' }],
])

export const VelmorineHealth = createBrandIcon('VelmorineHealth', [
  ['tint', 'M12 19.8C7 16.3 3.8 13.2 3.8 9.4A4.4 4.4 0 0 1 12 7.1a4.4 4.4 0 0 1 8.2 2.3c0 3.8-3.2 6.9-8.2 10.4z'],
  ['lavender', 'M7.2 12h2.4l1.5-2.7 2 4.6 1.3-1.9h2.4'],
])

export const VelmorineWorkout = createBrandIcon('VelmorineWorkout', [
  ['lavender', 'M9 12h6'],
  ['tint', box(5.6, 6.8, 3.4, 10.4, 1.4)],
  ['tint', box(15, 6.8, 3.4, 10.4, 1.4)],
  ['line', 'M3.2 10v4M20.8 10v4'],
])

/** A lotus on still water. */
export const VelmorineCalm = createBrandIcon('VelmorineCalm', [
  ['tint', 'M8.2 10.6C6.8 9.8 5.2 9.4 3.6 9.4c.2 4.6 3.4 7.8 8.4 7.8s8.2-3.2 8.4-7.8c-1.6 0-3.2.4-4.6 1.2'],
  ['tint', 'M12 17.2c-2.6-1.6-4-3.8-4-6.2s1.4-4.8 4-6.8c2.6 2 4 4.4 4 6.8s-1.4 4.6-4 6.2z'],
  ['lavender', 'M8 20.2h8'],
])

export const VelmorineTheme = createBrandIcon('VelmorineTheme', [
  [
    'tint',
    'M12 3.9c4.6 0 8.2 3 8.2 7 0 2.6-1.9 3.8-4.2 3.8h-1.6c-1.5 0-2 1.4-1.3 2.5.8 1.4.1 2.9-1.4 2.9A8.1 8.1 0 0 1 12 3.9z',
  ],
  ['dot', circle(8, 11.6, 0.95)],
  ['dot', circle(10.6, 8, 0.95)],
  ['dot', circle(15, 8.4, 0.95)],
  ['lavender', sparkle(18.2, 18.6, 1.9), { strokeWidth: 1.2 }],
])

export const VelmorineNotification = createBrandIcon('VelmorineNotification', [
  ['tint', 'M6.6 10.4a5.4 5.4 0 0 1 10.8 0c0 4.4 1.8 5.4 1.8 6.6H4.8c0-1.2 1.8-2.2 1.8-6.6z'],
  ['lavender', 'M10 19.8a2.2 2.2 0 0 0 4 0'],
])

export const VelmorinePrivacy = createBrandIcon('VelmorinePrivacy', [
  ['tint', 'M12 3.8l7 2.6v5.2c0 4.4-2.9 7.2-7 8.8-4.1-1.6-7-4.4-7-8.8V6.4z'],
  ['lavender', circle(12, 11, 1.6)],
  ['lavender', 'M12 12.8v2.4'],
])

export const VelmorineVoice = createBrandIcon('VelmorineVoice', [
  ['tint', box(9, 3.8, 6, 10.4, 3)],
  ['lavender', 'M5.8 11.4a6.2 6.2 0 0 0 12.4 0M12 17.8v2.4'],
])

export const VelmorineSettings = createBrandIcon('VelmorineSettings', [
  [
    'tint',
    'M10.32 5.93L10.6 3.82L13.4 3.82L13.68 5.93A6.3 6.3 0 0 1 15.11 6.52L16.79 5.22L18.78 7.21L17.48 8.89A6.3 6.3 0 0 1 18.07 10.32L20.18 10.6L20.18 13.4L18.07 13.68A6.3 6.3 0 0 1 17.48 15.11L18.78 16.79L16.79 18.78L15.11 17.48A6.3 6.3 0 0 1 13.68 18.07L13.4 20.18L10.6 20.18L10.32 18.07A6.3 6.3 0 0 1 8.89 17.48L7.21 18.78L5.22 16.79L6.52 15.11A6.3 6.3 0 0 1 5.93 13.68L3.82 13.4L3.82 10.6L5.93 10.32A6.3 6.3 0 0 1 6.52 8.89L5.22 7.21L7.21 5.22L8.89 6.52z',
  ],
  ['lavender', circle(12, 12, 2.5)],
])

export const VelmorineFinance = createBrandIcon('VelmorineFinance', [
  ['tint', circle(12, 12, 8.2)],
  ['lavender', 'M9 7.8l3 3.9 3-3.9M12 11.7v4.9M9.3 12.2h5.4M9.3 14.7h5.4'],
])

export const VelmorineHabit = createBrandIcon('VelmorineHabit', [
  ['tint', 'M19.8 12.6A7.8 7.8 0 1 1 17.3 6.3'],
  ['line', 'M17.8 3.2v3.4h-3.4'],
  ['lavender', 'M8.8 12.3l2.3 2.3 4.2-4.7'],
])

// ── Icons that a theme can't replace ──

export const VelmorineWorkspace = createBrandIcon('VelmorineWorkspace', [
  ['soft', box(4, 4, 7, 7, 2.2)],
  ['soft', box(13, 4, 7, 7, 2.2)],
  ['soft', box(4, 13, 7, 7, 2.2)],
  ['gold', star(16.5, 16.7, 3.1)],
])

export const VelmorineBaby = createBrandIcon('VelmorineBaby', [
  ['soft', 'M5.3 11.2a6.9 6.9 0 0 1 13.4 0 2.1 2.1 0 0 1 0 4.2 6.9 6.9 0 0 1-13.4 0 2.1 2.1 0 0 1 0-4.2z'],
  ['lavender', 'M12 6c-1.4-1.4-.4-3.2 1-2.8M9.8 15.8c1.3 1.1 3.1 1.1 4.4 0'],
  ['dot', circle(9.4, 12.4, 0.95)],
  ['dot', circle(14.6, 12.4, 0.95)],
])

export const VelmorineMilk = createBrandIcon('VelmorineMilk', [
  ['soft', 'M7.2 10.2h9.6v7.6a2.4 2.4 0 0 1-2.4 2.4H9.6a2.4 2.4 0 0 1-2.4-2.4z'],
  ['line', 'M6.6 7.8h10.8v2.4H6.6z'],
  ['line', 'M9.4 7.8c0-1.7 1.3-1.5 1.3-3a1.3 1.3 0 0 1 2.6 0c0 1.5 1.3 1.3 1.3 3'],
  ['lavender', 'M10.4 13.6h3.2M10.4 16.6h3.2'],
])

export const VelmorineDrop = createBrandIcon('VelmorineDrop', [
  ['soft', 'M12 3.8c3.8 4 6.2 7.1 6.2 10.2a6.2 6.2 0 0 1-12.4 0c0-3.1 2.4-6.2 6.2-10.2z'],
  ['lavender', 'M9 14.2a3 3 0 0 0 2.8 2.9'],
])

export const VelmorineSleep = createBrandIcon('VelmorineSleep', [
  ['soft', 'M19.8 14.2A8.1 8.1 0 1 1 10.4 4a6.6 6.6 0 0 0 9.4 10.2z'],
  ['lavender', 'M7 13.2a5 5 0 0 0 3.4 3.6'],
  ['gold', sparkle(17.4, 6.8, 2.8)],
])

export const VelmorineGrowthChart = createBrandIcon('VelmorineGrowthChart', [
  ['soft', 'M8 16.6v-1.2l3.4-4 3 1.8 4-6.4v9.8z', { stroke: 'none' }],
  ['line', 'M4.4 4.4v13.2a2 2 0 0 0 2 2h13.2'],
  ['lavender', 'M8 15.4l3.4-4 3 1.8 4-6.4'],
  ['paper', circle(11.4, 11.2, 1.5)],
  ['paper', circle(18.4, 6.8, 1.5)],
])

/** A sunrise. */
export const VelmorineRoutine = createBrandIcon('VelmorineRoutine', [
  ['soft', 'M7.2 16.2a4.8 4.8 0 0 1 9.6 0'],
  ['line', 'M3.6 16.2h16.8'],
  ['lavender', 'M12 5v2.6M5.6 8.4l1.7 1.7M18.4 8.4l-1.7 1.7M8 19.6h8'],
])

/** A heart above a curved line. */
export const VelmorineCare = createBrandIcon('VelmorineCare', [
  ['soft', 'M12 14.4c-3.6-2.4-5.4-4.5-5.4-6.9a2.9 2.9 0 0 1 5.4-1.5 2.9 2.9 0 0 1 5.4 1.5c0 2.4-1.8 4.5-5.4 6.9z'],
  ['lavender', 'M3.8 13.4c1 4.2 4.2 6.6 8.2 6.6s7.2-2.4 8.2-6.6'],
])

export const VelmorineCalendar = createBrandIcon('VelmorineCalendar', [
  ['soft', box(4, 5.4, 16, 14.6, 2.6)],
  ['line', 'M8.2 3.6v3.4M15.8 3.6v3.4M4 10h16'],
  ['lavender', 'M8.2 13.6h.01M12 13.6h.01M15.8 13.6h.01M8.2 16.7h.01M12 16.7h.01', { strokeWidth: 1.9 }],
])

export const VelmorineStudy = createBrandIcon('VelmorineStudy', [
  ['soft', 'M6.6 11.2v4.8c3 2.7 7.8 2.7 10.8 0v-4.8'],
  ['soft', 'M12 5L2.8 9.3 12 13.6l9.2-4.3z'],
  ['lavender', 'M21.2 9.3v5.6'],
])

export const VelmorineTerminal = createBrandIcon('VelmorineTerminal', [
  ['soft', box(3.8, 5, 16.4, 14, 2.6)],
  ['lavender', 'M7.6 9.4l2.8 2.6-2.8 2.6M12.6 14.8h3.8'],
])

export const VelmorineBug = createBrandIcon('VelmorineBug', [
  ['soft', 'M8 9.6a4 4 0 0 1 8 0v4.8a4 4 0 0 1-8 0z'],
  ['lavender', 'M8 12h8M12 12v6.2'],
  [
    'line',
    'M8 10.4L5 8.6M8 14.2H4.4M8.8 17l-2.8 2.2M16 10.4l3-1.8M16 14.2h3.6M15.2 17l2.8 2.2M9.8 5.8L8.6 4M14.2 5.8L15.4 4',
  ],
])

export const VelmorineProfileCard = createBrandIcon('VelmorineProfileCard', [
  ['soft', box(3.6, 5, 16.8, 14, 2.6)],
  ['line', circle(8.8, 10.4, 1.8)],
  ['line', 'M5.9 16c.3-1.8 1.4-2.7 2.9-2.7s2.6.9 2.9 2.7'],
  ['lavender', 'M14.6 10h3M14.6 13.6h3'],
])

export const VelmorineTaskPermission = createBrandIcon('VelmorineTaskPermission', [
  ['soft', circle(8.2, 15.8, 4.2)],
  ['line', 'M11.2 12.8L19.4 4.6'],
  ['lavender', 'M15 9l2.6 2.6M18 6l2 2'],
  ['dot', circle(7.4, 16.6, 0.95)],
])

export const VelmorineCloudPc = createBrandIcon('VelmorineCloudPc', [
  ['soft', box(3.6, 4.4, 16.8, 12, 2.4)],
  ['line', 'M12 16.4v3.4M8.4 19.8h7.2'],
  ['lavender', 'M9.8 13a1.8 1.8 0 0 1-.1-3.6 2.6 2.6 0 0 1 4.9-.2 1.9 1.9 0 0 1-.2 3.8z'],
])

export const VelmorineDeviceSync = createBrandIcon('VelmorineDeviceSync', [
  ['soft', box(3.6, 5, 11.8, 9.2, 2)],
  ['line', 'M7 18.6h5'],
  ['soft', box(15.2, 9.6, 5.2, 9.8, 1.6)],
  ['lavender', 'M17.3 16.8h1'],
])

/** A phone with its row of tabs. */
export const VelmorineNavLayout = createBrandIcon('VelmorineNavLayout', [
  ['soft', box(5.6, 3.6, 12.8, 16.8, 2.6)],
  ['line', 'M5.6 15.2h12.8'],
  ['lavender', 'M8.8 17.8h.01M12 17.8h.01M15.2 17.8h.01', { strokeWidth: 1.9 }],
])

export const VelmorineFeedback = createBrandIcon('VelmorineFeedback', [
  [
    'soft',
    'M6.6 4.6h10.8A2.6 2.6 0 0 1 20 7.2v6.8a2.6 2.6 0 0 1-2.6 2.6h-5L8 20.2v-3.6H6.6A2.6 2.6 0 0 1 4 14V7.2a2.6 2.6 0 0 1 2.6-2.6z',
  ],
  ['lavender', 'M8.2 9.2h7.6M8.2 12.4h4.4'],
])

/** A card in an open envelope. */
export const VelmorineInvite = createBrandIcon('VelmorineInvite', [
  ['line', 'M7 12V6a2 2 0 0 1 2-2h6a2 2 0 0 1 2 2v6'],
  ['soft', 'M4 10.2l8 5.2 8-5.2V18a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2z'],
  ['lavender', 'M12 6.8v4M10 8.8h4'],
])

export const VelmorineRecycleBin = createBrandIcon('VelmorineRecycleBin', [
  ['soft', 'M6 7.4l.8 10.8a2 2 0 0 0 2 1.8h6.4a2 2 0 0 0 2-1.8L18 7.4'],
  ['line', 'M4.2 7.4h15.6M9 7.4V5.8A1.8 1.8 0 0 1 10.8 4h2.4A1.8 1.8 0 0 1 15 5.8v1.6'],
  ['lavender', 'M10.2 11.2l.2 5M13.8 11.2l-.2 5'],
])

export const VelmorineExportData = createBrandIcon('VelmorineExportData', [
  ['soft', 'M7.2 4.2h6.2l5.2 5.2v8.4a2 2 0 0 1-2 2H7.2a2 2 0 0 1-2-2V6.2a2 2 0 0 1 2-2z'],
  ['lavender', 'M12 10.6V16M9.8 13.9l2.2 2.2 2.2-2.2'],
])

export const VelmorineCardGallery = createBrandIcon('VelmorineCardGallery', [
  ['line', 'M13.4 6.8l4.9 1.3a1.9 1.9 0 0 1 1.4 2.3l-2.1 7.8a1.9 1.9 0 0 1-2 1.4'],
  ['soft', box(4, 4, 9.4, 14, 2.2)],
  ['lavender', 'M6.5 14.2c.7-.9 1.5-.9 2.2 0s1.5.9 2.2 0'],
  ['dot', circle(8.7, 8.4, 1.1)],
])

/** Headphones with a wave between them. */
export const VelmorineWhiteNoise = createBrandIcon('VelmorineWhiteNoise', [
  ['line', 'M4.6 14v-1.8a7.4 7.4 0 0 1 14.8 0V14'],
  ['soft', box(3.8, 13.2, 4, 6.4, 1.6)],
  ['soft', box(16.2, 13.2, 4, 6.4, 1.6)],
  ['lavender', 'M10 11.6c.7-.9 1.3-.9 2 0s1.3.9 2 0M10 15.4c.7-.9 1.3-.9 2 0s1.3.9 2 0'],
])

export const VelmorineAccountRemoval = createBrandIcon('VelmorineAccountRemoval', [
  ['soft', circle(10.2, 8, 3.8)],
  ['soft', 'M3.6 19.8c.4-3.9 2.9-6.1 6.6-6.1 1 0 1.9.2 2.7.5'],
  ['lavender', 'M16 15.6l4.2 4.2M20.2 15.6L16 19.8'],
])
