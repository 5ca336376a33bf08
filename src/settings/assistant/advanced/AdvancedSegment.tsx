import { RefreshCw } from 'lucide-react'
import { useReplySuggestionsSetting } from '@/chat/engine/reply/replySuggestions'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { Textarea } from '@/ui/form/Textarea'
import { ListGroup, ListRow } from '@/ui/page/ListGroup'
import type { CustomPrompt } from './useCustomPrompt'
import type { PersonaPreview } from './usePersonaPreview'

const PROMPT_MAX_LENGTH = 500

/** A link to the voice settings, and the settings that are stored only on this device. */
export function DeviceChoices() {
  const suggestions = useReplySuggestionsSetting()
  return (
    <ListGroup>
      <ListRow title="语音播报" value="音色与语速" href="/profile/voice-settings" />
      <ListRow
        title="回复建议"
        description="点击空输入框时显示接话建议，点选后可编辑。仅此设备。"
        control={
          <Switch
            aria-label="回复建议"
            checked={suggestions.enabled}
            onCheckedChange={(on) => suggestions.setEnabled(on)}
          />
        }
      />
    </ListGroup>
  )
}

/** The user's custom instructions, and a preview of how the assistant answers. */
export const AdvancedSegment = ({ prompt, preview }: { prompt: CustomPrompt; preview: PersonaPreview }) => (
  <>
    <PromptGroup {...prompt} />
    <PreviewGroup {...preview} />
  </>
)

const PromptGroup = ({ text, write, isSaving, save }: CustomPrompt) => (
  <ListGroup>
    <ListRow
      title="自定义设定"
      description="添加额外的个性化指令，让AI更懂你"
      control={
        <Button variant="secondary" size="sm" busy={isSaving} onClick={() => void save()}>
          {isSaving ? '保存中...' : '保存'}
        </Button>
      }
    />
    <div className="px-4 pb-3">
      <Textarea
        aria-label="自定义设定"
        rows={4}
        maxLength={PROMPT_MAX_LENGTH}
        placeholder="例如：我喜欢用编程术语来比喻生活；回复时多用一些鼓励的话；我最近在准备考试..."
        value={text}
        onChange={({ target }) => write(target.value)}
      />
      <p className="mt-1 text-right text-xs text-muted-foreground tabular-nums">
        {text.length}/{PROMPT_MAX_LENGTH}
      </p>
    </div>
  </ListGroup>
)

const PreviewGroup = ({ sample, isLoading, refresh }: PersonaPreview) => (
  <ListGroup note="示例由真实模型按当前设置生成（称呼、性格、回复风格、表情、自定义设定都会生效），每次点击消耗一次对话积分；预览内容不进历史会话，也不计入长期记忆。">
    <ListRow
      title="预览效果"
      control={
        <Button variant="secondary" size="sm" busy={isLoading} onClick={() => void refresh()}>
          {!isLoading && <RefreshCw size={16} aria-hidden />}
          {isLoading ? '生成中…' : '刷新预览'}
        </Button>
      }
    />
    <div aria-live="polite" aria-busy={isLoading} className="mx-4 mb-4 min-h-24 rounded-inner bg-fill px-3.5 py-3">
      {sample ? (
        <>
          <p className="mb-1 text-xs text-muted-foreground">你问：{sample.question}</p>
          {sample.reply ? (
            <MarkdownRenderer content={sample.reply} />
          ) : (
            <p className="text-muted-foreground">正在按当前设置生成…</p>
          )}
        </>
      ) : (
        <p className="text-sm text-muted-foreground">点击「刷新预览」，看看当前设置下管家会怎么回你</p>
      )}
    </div>
  </ListGroup>
)
