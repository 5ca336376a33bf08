/*
 * Chooses the placeholder and the starter ideas of the composer from the page's path and its
 * segment. `getRouteInspiration` handles baby workspaces first, then looks in a constant table by
 * path and segment, and falls back to a scene without ideas. `assetsInspirationWithMaterial`
 * bypasses that lookup: it derives a variant of the drive scene whose publishing prompt already
 * names a folder. The scenes are module constants shared by all callers, so a variant has to be a
 * copy, as it is there.
 */
import type { InspirationItem } from '@/chat/screen/promptSheet/InspirationSheet'
import { PUBLISH_ANY_PLATFORM_PROMPT } from './publishPrompts'

/** The texts and ideas for the composer of one page. */
export interface InspirationScene {
  /**
   * Every scene needs its own placeholder, because a scene from the table replaces the default
   * scene as a whole. The two are not merged field by field.
   */
  placeholder: string
  /**
   * May be empty, as in the default scene, so code that shows the ideas has to cope with none. The
   * order matters too: the test for the drive scene takes the first item as the publishing idea.
   */
  inspirationItems: readonly InspirationItem[]
  /** Recommends skills in addition to the ideas. */
  recommendSkills?: boolean
  /** What the companion says here once. Default: the hint from `routeHint`. */
  welcomeMessage?: string
}

/**
 * Keeps the tables below compact by taking the fields by position. Title, subtitle and prompt are
 * all plain strings, so the compiler doesn't notice if two of them are swapped. A prompt that ends
 * with a colon leaves its last detail to be filled in after it, such as the file name in
 * `assets-find-file`. Without the last argument, the item still has a `scene` property, with the
 * value undefined; here only `goals-measurable` passes one.
 */
const idea = (
  id: string,
  emoji: string,
  title: string,
  subtitle: string,
  prompt: string,
  scene?: string,
): InspirationItem => ({ id, emoji, title, subtitle, prompt, scene })

/**
 * Used for a path or segment without an entry, for example `/goals` with an empty segment, and for
 * `/custom` workspaces that aren't about a baby. The test expects exactly this placeholder and
 * zero ideas.
 */
const DEFAULT_INSPIRATION: InspirationScene = {
  placeholder: '和岚汐说一句话，让它陪你做点什么…',
  inspirationItems: [],
}

/**
 * Exported for use by itself, and also the `diary` entry of `/notes` in the table below. Both are
 * the same object, so a change here shows in both places.
 */
export const DIARY_INSPIRATION: InspirationScene = {
  placeholder: '让岚汐读完日记，陪你复盘这一段…',
  inspirationItems: [
    idea(
      'diary-week-review',
      '📔',
      '回看这周的日记',
      '找出值得记住的片段和反复出现的主题。',
      '请帮我回看最近一周的日记，挑出三件值得记住的事，并找找有没有反复出现的主题。',
    ),
    idea(
      'diary-start-writing',
      '✍️',
      '给今天的日记开个头',
      '从今天最想留下的一幕写起。',
      '我想写今天的日记。请先问我今天最想记住的一个片段，再根据我的回答帮我起个头。',
    ),
  ],
}

/**
 * Serves as the `assets` entry of `/notes` and as the base for `assetsInspirationWithMaterial`.
 * That function finds the publishing idea by its id `assets-publish`; if the id is renamed only
 * here, the folder path is silently no longer added. The publishing prompt must also keep ending
 * with its label for the folder or file name, because the path is appended directly: `照片 / 2026`
 * then follows the colon.
 */
const ASSETS_INSPIRATION: InspirationScene = {
  placeholder: '找文件、整理网盘，交给岚汐…',
  inspirationItems: [
    idea(
      'assets-publish',
      '🚀',
      '发布内容到社交平台',
      '小红书 / 抖音 / 视频号，确认后再发。',
      PUBLISH_ANY_PLATFORM_PROMPT,
    ),
    idea(
      'assets-find-file',
      '🔎',
      '找一份网盘文件',
      '只记得一点关键词也能开始找。',
      '请帮我找一份网盘文件。我记得的文件名、内容或上传时间是：',
    ),
    idea(
      'assets-organize-uploads',
      '📂',
      '整理最近上传的文件',
      '按用途给出归档建议。',
      '请查看我最近上传到网盘的文件，按用途给出归档建议，并列出需要我确认的文件。',
    ),
  ],
}

/** The texts and ideas by page and segment. */
const ROUTE_INSPIRATIONS: Partial<Record<string, Partial<Record<string, InspirationScene>>>> = {
  '/notes': {
    diary: DIARY_INSPIRATION,
    assets: ASSETS_INSPIRATION,
    finance: {
      placeholder: '记一笔，或问问这个月的花销…',
      inspirationItems: [
        idea(
          'finance-expense-draft',
          '🧾',
          '记一笔日常支出',
          '填上金额和用途，确认分类后记账。',
          '帮我记一笔支出，请先确认分类。\n金额：\n用途：\n日期：今天',
        ),
        idea(
          'finance-month-review',
          '📊',
          '看看这个月花在哪儿',
          '按类别回顾本月支出。',
          '请帮我按类别汇总本月记账，指出支出最多的三类，以及有没有值得核对的大额账单。',
        ),
      ],
    },
    'ai-memory': {
      placeholder: '说说要小汐长期记住的事…',
      inspirationItems: [
        idea(
          'ai-memory-add-fact',
          '📌',
          '记住一件重要的事',
          '仓位、约定、偏好，写一条就能长期带上。',
          '我想让你长期记住一件事。请先问我具体内容，再帮我用一句话写清楚、确认无误后存进长期记忆。要记住的是：',
        ),
        idea(
          'ai-memory-review',
          '🗂️',
          '帮我梳理一下记忆',
          '看看哪些已经过期、需要合并或删掉。',
          '请帮我回顾一下现在的长期记忆，指出互相矛盾、已经过期或可以合并成一条的条目，等我确认后再改。',
        ),
      ],
    },
  },
  '/goals': {
    tasks: {
      placeholder: '描述要交给岚汐做的事…',
      recommendSkills: true,
      inspirationItems: [
        idea(
          'tasks-delegate-research',
          '🔍',
          '交代一项调研任务',
          '说清要查什么、最后交付什么。',
          '我想交给你一项调研任务。请先和我确认范围和产出，再开始。\n调研主题：\n希望收到的成果：',
        ),
        idea(
          'tasks-review-deliverable',
          '📦',
          '验收刚完成的任务',
          '核对交付物和还需要跟进的事。',
          '请帮我验收最近完成的任务，按原要求核对交付物，并列出仍需要我确认或跟进的事项。',
        ),
      ],
    },
    projects: {
      placeholder: '和岚汐聊聊项目进展…',
      inspirationItems: [
        idea(
          'projects-next-step',
          '🗂️',
          '接着推进一个工作区项目',
          '梳理做到哪了，找出下一项可交付的工作。',
          '我想继续推进一个工作区项目。请结合已完成的任务，帮我找出下一项可以交付的工作。项目是：',
        ),
        idea(
          'projects-new-work',
          '📝',
          '写一份工作区任务说明',
          '把改动范围和验收标准交代清楚。',
          '请帮我把下面的需求写成工作区任务说明，包括改动范围、交付物和验收标准。需求是：',
        ),
      ],
    },
    scheduled: {
      placeholder: '说说想让岚汐定时做什么…',
      recommendSkills: true,
      inspirationItems: [
        idea(
          'scheduled-weekly-review',
          '🗓️',
          '每周提醒我做回顾',
          '选一个合适的时间安排周期提醒。',
          '我想每周收到一次回顾提醒。请先和我确认星期几、时间，以及提醒里要问我的问题。',
        ),
        idea(
          'scheduled-check-runs',
          '⏱️',
          '检查定时任务执行情况',
          '看看最近哪些任务完成了，哪些需要处理。',
          '请帮我回顾最近的定时任务执行记录，整理失败或待我确认的事项。',
        ),
      ],
    },
    todos: {
      placeholder: '记一件要做的事，交给岚汐安排…',
      inspirationItems: [
        idea(
          'todos-capture',
          '📋',
          '把脑子里的事列成待办',
          '把零散事项拆成可以勾掉的行动。',
          '请把我下面想到的事拆成具体待办，时间不明确的先问我。事情有：',
        ),
        idea(
          'todos-reschedule',
          '📅',
          '给积压的待办重新排期',
          '结合截止时间和今天能腾出的时间来排。',
          '请看看我的逾期待办，帮我分出今天要做、可以顺延和可以取消的事项，先给我一份排期建议。',
        ),
      ],
    },
    goals: {
      placeholder: '和岚汐一起定个目标…',
      inspirationItems: [
        idea(
          'goals-measurable',
          '🎯',
          'AI 定目标',
          '把愿望拆成可衡量的关键结果和第一步。',
          '我想把一个愿望变成可衡量的目标。请先问我想改变什么和期望时间，再帮我定关键结果和第一步。',
          'goal-create',
        ),
        idea(
          'goals-check-milestone',
          '🏁',
          '复盘一个进行中的目标',
          '看看关键结果离下一座里程碑还有多远。',
          '请和我复盘一个进行中的目标，逐项检查关键结果的进度，并给下一座里程碑安排一个行动。目标是：',
        ),
      ],
    },
    habits: {
      placeholder: '让岚汐陪你养成一个习惯…',
      inspirationItems: [
        idea(
          'habits-small-start',
          '🌱',
          '从一个小习惯开始打卡',
          '定下触发时机和最低完成标准。',
          '我想养成一个小习惯。请帮我定一个容易坚持的触发时机和最低完成标准，定好后直接帮我建成打卡卡片，不用再问我。习惯是：',
        ),
        idea(
          'habits-restart',
          '🔄',
          '断签后重新开始',
          '结合漏打卡的日子，把门槛调低一点。',
          '请结合我最近一周的打卡记录，找出容易漏掉的时段，帮我把习惯调整到更容易坚持的版本。',
        ),
      ],
    },
  },
  '/profile/graph': {
    domain: {
      placeholder: '问问岚汐，你的星空里有什么…',
      inspirationItems: [
        idea(
          'star-domain-patterns',
          '🌌',
          '看看哪片星域最近更活跃',
          '看看活跃星域对应了哪些行动。',
          '请帮我看看最近哪片星域最活跃，并列出支持这个判断的具体行动和记录。',
        ),
        idea(
          'star-domain-connections',
          '🧭',
          '找出两片星域之间的联系',
          '用记录看看两个生活领域如何相互影响。',
          '我想理解星图里两个星域之间的联系。请先问我想看哪两个，再结合星图里的记录说明。',
        ),
      ],
    },
    track: {
      placeholder: '和岚汐一起回看走过的路…',
      inspirationItems: [
        idea(
          'star-track-milestones',
          '🛤️',
          '回看最近的成长轨迹',
          '把行动和转折点按时间串起来。',
          '请按时间回看我最近一个月的轨迹，挑出三个转折点，并指出每个转折点来自哪条记录。',
        ),
        idea(
          'star-track-progress',
          '📍',
          '沿着一件事看看自己的变化',
          '对照早期记录和最近的进展。',
          '请帮我沿着轨迹回顾一件事，对照开始时和最近的记录，看看我的行动和想法有什么变化。这件事是：',
        ),
      ],
    },
    insight: {
      placeholder: '和岚汐一起读读星图洞察…',
      inspirationItems: [
        idea(
          'star-insight-evidence',
          '🔦',
          '看看洞察是怎么得出来的',
          '找到支撑结论的行动和记录。',
          '请解释我最近一份星图洞察里的主要结论，列出能支撑这些判断的记录，以及还需要核实的地方。',
        ),
        idea(
          'star-insight-action',
          '💡',
          '从洞察里选出一个下一步',
          '挑一条这周能落实的建议。',
          '请从我最近的星图洞察里选一个值得跟进的发现，帮我设计一个这周能做完的小行动。',
        ),
      ],
    },
  },
  '/app-connections': {
    connections: {
      placeholder: '让岚汐帮你连上常用服务…',
      inspirationItems: [
        idea(
          'connections-setup',
          '🔗',
          '连接一个常用服务',
          '弄清可用的连接方式和设置步骤。',
          '我想连接一个常用服务。请先问我服务名称和用途，再告诉我在哪里设置、需要哪些权限。',
        ),
        idea(
          'connections-troubleshoot',
          '🧩',
          '排查连接失败',
          '按错误提示检查配置和授权。',
          '我有一个连接没成功。请根据我提供的服务名称和错误提示，带我检查配置和授权。错误提示是：',
        ),
      ],
    },
  },
}

/** For workspaces about the care of a baby. */
const BABY_CARE_INSPIRATION: InspirationScene = {
  placeholder: '和岚汐聊聊今天的育儿日常…',
  inspirationItems: [
    idea(
      'baby-handoff',
      '📝',
      '整理一份照护交接',
      '根据你提供的记录梳理喂养、睡眠和待办。',
      '请按我接下来提供的内容整理一份照护交接，分为喂养、睡眠、尿布和待跟进事项。记录：',
    ),
    idea(
      'baby-visit',
      '📋',
      '列出体检前想问的问题',
      '把零散观察整理成问题清单。',
      '请根据我接下来提供的观察，整理一份体检时想问医生的问题清单。观察：',
    ),
  ],
}

/**
 * The path is compared exactly as given and isn't normalized here. `/notes` with `assets` finds
 * the drive scene, while `/notes/` with a trailing slash would get the default scene. Callers
 * therefore have to pass the path in the form used by the table.
 */
export function getRouteInspiration(pathname: string, segment: string): InspirationScene {
  // Only the prefix is compared, since the rest of the segment varies by workspace: `baby_1` gets
  // the care scene with its two ideas. This can't be a table entry, because the table needs the
  // full segment.
  if (pathname === '/custom' && segment.startsWith('baby_')) return BABY_CARE_INSPIRATION
  // The optional access covers a path that isn't in the table, and the fallback also covers a
  // known path with an unknown segment. `/goals` with `projects` gives two ideas, `/goals` with an
  // empty segment gives none.
  return ROUTE_INSPIRATIONS[pathname]?.[segment] ?? DEFAULT_INSPIRATION
}

/**
 * The ideas for a folder of the drive. `material` is the folder's path, which is added to the prompt for publishing.
 */
export const assetsInspirationWithMaterial = (material: string): InspirationScene => ({
  ...ASSETS_INSPIRATION,
  inspirationItems: ASSETS_INSPIRATION.inspirationItems.map((item) =>
    item.id === 'assets-publish' ? { ...item, prompt: item.prompt + material } : item,
  ),
})
