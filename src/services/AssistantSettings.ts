/** What a cloud task may do unless it has its own permissions. Missing fields have default values. */
interface DefaultJobPermissions {
  egressMode?: 'open' | 'none'
  egressLimitBytes?: number
  /** Whether the task may read records, by kind of record. */
  privacy?: Record<string, boolean>
  /** The assistant may start research without being asked. */
  proactiveResearch?: boolean
}

/** The user's settings for the assistant. Older accounts lack some. Times are HH:mm in the account's time zone. */
export interface AssistantSettings {
  name?: string
  avatarType?: string
  personalityStyle?: 'humorous' | 'warm' | 'professional' | 'lively' | 'calm'
  responseStyle?: 'concise' | 'balanced' | 'detailed'
  emojiUsage?: 'rich' | 'moderate' | 'minimal' | 'none'
  /** How the assistant addresses the user; "custom" uses `customAddress`. */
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
