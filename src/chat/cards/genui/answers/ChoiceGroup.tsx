import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appRouter } from '@/core/navigation/appRouter'
import { resolveLegacyRoute } from '@/core/navigation/chatLinks'
import { toInAppPath } from '@/core/navigation/inAppPath'
import { messageOf } from '@/core/text/messageOf'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { TrackingApi, type DecisionExecution } from '@/services/TrackingApi'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { DecisionOption } from './DecisionOption'

/** A decision may have changed or created todos, so their lists are loaded again. */
const reloadTodos = () => recordsChanged('todos')

/**
 * The options of a decision that the assistant has prepared. Choosing one may start an action. The server says whether
 * it can be undone.
 */
export function ChoiceGroup({ props: { decisionId = '', options } }: UiElement<'ChoiceGroup'>) {
  const [chosenId, setChosenId] = useState<string>()
  const [submittingId, setSubmittingId] = useState<string>()
  const [execution, setExecution] = useState<DecisionExecution>()
  const isTaken = useRef(false)
  const isUndone = useRef(false)

  const undo = async () => {
    // Both the toast and the card have an undo button, but a choice can be undone only once.
    if (isUndone.current) return
    isUndone.current = true
    try {
      const { message } = await TrackingApi.undoDecision(decisionId)
      setExecution((before) => before && { ...before, message, undoable: false })
      toast.success(message)
      reloadTodos()
    } catch (failure) {
      isUndone.current = false
      toast.error(outcomeText(failure, '撤销失败，请稍后重试'))
    }
  }
  const followUpOf = ({ undoable, deepLink }: DecisionExecution) => {
    const path = toInAppPath(deepLink)
    if (undoable) return { label: '撤销', onClick: () => void undo() }
    return path ? { label: '继续', onClick: () => appRouter.push(resolveLegacyRoute(path)) } : undefined
  }
  const choose = async (optionId: string) => {
    // Ignores the second tap of a double tap, which arrives before the buttons are rendered as disabled.
    if (isTaken.current) return
    isTaken.current = true
    setSubmittingId(optionId)
    try {
      const { execution: started } = await TrackingApi.chooseDecision(decisionId, optionId)
      setChosenId(optionId)
      setExecution(started)
      toast.success(started?.message || '已记下你的选择', { action: started && followUpOf(started) })
      reloadTodos()
    } catch (failure) {
      isTaken.current = false
      // If another device has already chosen another option, the server's message says so.
      toast.error(messageOf(failure, '选择失败，请稍后重试'))
    }
    setSubmittingId(undefined)
  }

  return (
    <div className="flex flex-col gap-1.5">
      {options!.map((option) => (
        <DecisionOption
          key={option.id}
          option={option}
          state={option.id === chosenId ? 'chosen' : option.id === submittingId ? 'submitting' : 'open'}
          disabled={chosenId !== undefined || submittingId !== undefined}
          outcome={option.id === chosenId && execution ? execution.message : undefined}
          followUp={option.id === chosenId && execution ? followUpOf(execution) : undefined}
          onChoose={() => void choose(option.id)}
        />
      ))}
    </div>
  )
}
