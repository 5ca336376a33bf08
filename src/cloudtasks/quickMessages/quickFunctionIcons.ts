import {
  BookOpen,
  Calendar,
  ClipboardList,
  Dumbbell,
  FileText,
  GitBranch,
  Heart,
  Lightbulb,
  MessageSquare,
  Music,
  Package,
  PenLine,
  Play,
  RefreshCw,
  Rocket,
  Sparkles,
  Star,
  Target,
  Terminal,
  TrendingUp,
  WandSparkles,
  Wrench,
  type LucideIcon,
} from 'lucide-react'

interface QuickFunctionIcon {
  label: string
  icon: LucideIcon
}

/** The icons that the user can choose for a quick message, in the order of the editor. */
export const QUICK_FUNCTION_ICONS: Readonly<Record<string, QuickFunctionIcon>> = {
  sparkles: { label: '灵感', icon: Sparkles },
  star: { label: '星标', icon: Star },
  target: { label: '目标', icon: Target },
  'book-open': { label: '阅读', icon: BookOpen },
  'file-text': { label: '文档', icon: FileText },
  'wand-sparkles': { label: '魔法', icon: WandSparkles },
  'message-square': { label: '对话', icon: MessageSquare },
  'clipboard-list': { label: '清单', icon: ClipboardList },
  calendar: { label: '日历', icon: Calendar },
  heart: { label: '心情', icon: Heart },
  lightbulb: { label: '想法', icon: Lightbulb },
  rocket: { label: '冲刺', icon: Rocket },
  'pen-line': { label: '写作', icon: PenLine },
  'trending-up': { label: '成长', icon: TrendingUp },
  dumbbell: { label: '健身', icon: Dumbbell },
  music: { label: '音乐', icon: Music },
  terminal: { label: '终端', icon: Terminal },
  'git-branch': { label: '分支', icon: GitBranch },
  package: { label: '构建', icon: Package },
  wrench: { label: '修复', icon: Wrench },
  play: { label: '运行', icon: Play },
  'refresh-cw': { label: '重跑', icon: RefreshCw },
}

export const FIRST_ICON = 'sparkles'
