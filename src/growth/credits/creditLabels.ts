import {
  AudioLines,
  Bot,
  BookOpen,
  Calculator,
  CalendarClock,
  Cloud,
  FileImage,
  Gift,
  Globe,
  HardDrive,
  HeartHandshake,
  Image,
  Lightbulb,
  MessageCircle,
  Mic,
  Monitor,
  NotebookPen,
  Orbit,
  Phone,
  Settings,
  Sparkles,
  Sun,
  Target,
  Users,
  Video,
  Waypoints,
  type LucideIcon,
} from 'lucide-react'
import type { CreditTransaction } from '@/services/CreditsApi'

const TYPE_LABELS = new Map([
  ['grant_monthly', '每月赠送'],
  ['lapse', '每月赠送到期'],
  ['consume', 'AI 功能消耗'],
  ['reward', '奖励'],
  ['adjust', '管理调整'],
  ['refund', '押金退还'],
])

type Domain = 'tech' | 'life' | 'relation' | 'health' | 'interest' | 'mind'
type Scene = readonly [label: string, Icon: LucideIcon, domain: Domain]

const OTHER: Scene = ['AI 功能', Sparkles, 'mind']

const SCENES = new Map<string, Scene>([
  ['chat', ['AI 对话', MessageCircle, 'mind']],
  ['greeting', ['早安问候', Sun, 'interest']],
  ['diary_organize', ['日记整理', NotebookPen, 'life']],
  ['goal_extract', ['目标提取', Target, 'interest']],
  ['goal_discovery', ['目标洞察', Lightbulb, 'interest']],
  ['star_insight', ['星图洞察', Orbit, 'interest']],
  ['team_discussion', ['团队讨论', Users, 'relation']],
  ['webpage', ['网页设计', Globe, 'tech']],
  ['finance', ['财务整理', Calculator, 'life']],
  ['image_vision', ['图片理解', Image, 'health']],
  ['image_desc', ['图片描述', FileImage, 'health']],
  ['workout_video', ['课程视频理解', Video, 'health']],
  ['workout_clip', ['课程短片生成', Video, 'health']],
  ['stt', ['语音识别', AudioLines, 'tech']],
  ['sandbox_job', ['云任务', Cloud, 'tech']],
  ['project_conversation', ['项目模型与流量', Bot, 'tech']],
  ['cloud_pc_runtime', ['云电脑运行', Monitor, 'tech']],
  ['project_disk', ['磁盘押金', HardDrive, 'tech']],
  ['voice_polish', ['语音润色', Mic, 'tech']],
  ['tts', ['语音合成', AudioLines, 'relation']],
  ['intent_parse', ['意图解析', Sparkles, 'mind']],
  ['voice_call', ['语音通话', Phone, 'relation']],
  ['proactive', ['主动关怀', HeartHandshake, 'relation']],
  ['review', ['周报回顾', BookOpen, 'life']],
  ['graph', ['星图图谱', Waypoints, 'mind']],
  ['schedule_task', ['定时任务', CalendarClock, 'interest']],
  ['invite', ['邀请好友', Gift, 'life']],
  ['invite_join', ['接受邀请', Gift, 'life']],
  ['system', ['系统', Settings, 'health']],
])

/** The label, icon and colour of a ledger entry. */
export function describeEntry({ type, scene = '' }: Pick<CreditTransaction, 'type' | 'scene'>) {
  const [sceneLabel, Icon, domain] = SCENES.get(scene) ?? OTHER
  return { label: type === 'consume' ? sceneLabel : (TYPE_LABELS.get(type) ?? type), Icon, domain }
}
