/** How far a cloud task may go; what is missing has its default. */
interface DefaultJobPermissions {
  egressMode?: 'open' | 'none'
  egressLimitBytes?: number
  /** By the kind of record that it may read. */
  privacy?: Record<string, boolean>
  /** The assistant may start research of its own accord. */
  proactiveResearch?: boolean
}

/** The assistant as the user wants it. Older accounts lack some fields. Times are HH:mm in the account's time zone. */
export interface AssistantSettings {
  name?: string
  avatarType?: string
  personalityStyle?: 'humorous' | 'warm' | 'professional' | 'lively' | 'calm'
  responseStyle?: 'concise' | 'balanced' | 'detailed'
  emojiUsage?: 'rich' | 'moderate' | 'minimal' | 'none'
  /** How it calls the user; "custom" takes `customAddress`. */
  addressMode?: 'friend' | 'classmate' | 'teacher' | 'custom'
  customAddress?: string
  customPrompt?: string

  enableMorningGreeting?: boolean
  morningGreetingTime?: string
  enableEveningReview?: boolean
  eveningReviewTime?: string
  enableProactivePush?: boolean
  quietHoursStart?: string
  quietHoursEnd?: string
  maxProactivePerDay?: number
  proactivityLevel?: 'quiet' | 'balanced' | 'active'
  enableDailyDigest?: boolean
  enableStarInsight?: boolean
  starInsightTime?: string

  enableAutoDiary?: boolean
  autoDiaryTime?: string
  diaryStyle?: 'natural' | 'simple' | 'literary' | 'xiaohongshu'
  diaryLayout?: 'paragraphs' | 'sections' | 'timeline'
  diaryBold?: boolean
  diaryUnderline?: boolean
  diaryHighlight?: boolean

  timeZone?: string
  remoteJobPermissions?: DefaultJobPermissions
}
