import { Sparkles } from 'lucide-react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Input } from '@/ui/form/Input'
import { focusedField } from '@/ui/layout/focusedField'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { OTHER, type TodoRecommendationFlow } from './useTodoRecommendation'

/** A few questions, one at a time, before the assistant proposes todos. */
export function RecommendQuestionnaireSheet({ todoRec }: { todoRec: TodoRecommendationFlow }) {
  const { questions, question, currentQuestionIndex: index, isGeneratingTodos, customInput } = todoRec
  const chosen = question && todoRec.questionAnswers[question.id]?.value
  const isLast = index === questions.length - 1
  return (
    <BottomSheet
      open={todoRec.showQuestionnaire && !!question}
      onClose={todoRec.handleCloseQuestionnaire}
      title="完善今日计划"
      subtitle={`第 ${index + 1}/${questions.length} 问`}
      footer={
        <div className="flex w-full justify-end gap-3">
          {index > 0 && (
            <Button variant="secondary" className="mr-auto" onClick={() => todoRec.setCurrentQuestionIndex(index - 1)}>
              上一问
            </Button>
          )}
          {isLast ? (
            <Button busy={isGeneratingTodos} disabled={!chosen} onClick={() => void todoRec.handleGenerateTodos()}>
              {!isGeneratingTodos && <Sparkles size={16} aria-hidden />}
              {isGeneratingTodos ? '生成中...' : '生成待办'}
            </Button>
          ) : (
            <Button disabled={!chosen} onClick={() => todoRec.setCurrentQuestionIndex(index + 1)}>
              下一问
            </Button>
          )}
        </div>
      }
    >
      {question && (
        <div inert={isGeneratingTodos} role="radiogroup" aria-label={question.text} className="grid gap-2">
          <p className="pb-1">{question.text}</p>
          {question.options.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              role="radio"
              aria-checked={chosen === value}
              onClick={() => todoRec.handleSelectAnswer(value)}
              className={cn(
                'ui-control flex min-h-touch items-center gap-3 rounded-control border border-transparent bg-fill px-3.5 text-left hover:bg-fill-hover',
                chosen === value && 'border-primary-line bg-primary-soft hover:bg-primary-soft',
              )}
            >
              <span
                aria-hidden
                className={cn(
                  'size-4.5 rounded-full border border-input',
                  chosen === value && 'border-5 border-primary',
                )}
              />
              {label}
            </button>
          ))}
          {chosen === OTHER && (
            <form
              onSubmit={(event) => {
                event.preventDefault()
                // Closes a phone's keyboard, which covers the button to continue.
                focusedField()?.blur()
              }}
              className="flex gap-2"
            >
              <Input
                autoFocus
                value={customInput}
                placeholder="请输入你的回答..."
                aria-label="你的回答"
                onChange={({ target }) => todoRec.setCustomInput(target.value)}
              />
              <Button type="submit" variant="secondary" disabled={!customInput.trim()}>
                确认
              </Button>
            </form>
          )}
        </div>
      )}
    </BottomSheet>
  )
}
