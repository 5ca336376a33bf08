/*
 * Shows the form of a course and connects the step sheet, the assistant's proposal and the
 * question before leaving with one draft from `useCourseEditor`. Settings, reordered lists,
 * submitted steps and applied proposals all end up in that draft. Playing a step or cutting its
 * clip saves first, because the next page finds the step by its saved position or id. The back
 * buttons of both headers and the back interceptor share `leave`, so they treat unsaved changes
 * alike.
 */
import { useState } from 'react'
import { toast } from 'sonner'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import type { WorkoutPlan, WorkoutStepInput } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { ConfirmDialog } from '@/ui/overlays/ConfirmDialog'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { AiPlanDialog } from './AiPlanDialog'
import { addProposed, mergeStepInput, type StepMedia } from './courseDraft'
import { PlanSettingsCard } from './settings/PlanSettingsCard'
import { StepFormSheet } from './step/StepFormSheet'
import { StepListSection } from './StepListSection'
import { useCourseEditor } from './useCourseEditor'

interface CourseEditorProps {
  /** Undefined for a new course. */
  plan?: WorkoutPlan
  /** The index of the step whose form is open from the start. */
  stepIndex?: number
  onCreated?: (id: string) => void
}

export function CourseEditor({ plan, stepIndex, onCreated }: CourseEditorProps) {
  // `change` takes the changed fields, while `setDraft` takes a function that gets the current
  // draft.
  const { draft, change, setDraft, savedId, isSaving, save, hasChanges, discardChanges } = useCourseEditor(
    plan,
    onCreated,
  )
  // Remembers the step by its key, which still fits after the list is reordered. Without a
  // `stepIndex` the lookup at -1 finds nothing, and the check of `id` keeps steps that have no id
  // yet from matching that undefined.
  const [edited, setEdited] = useState(() => {
    // Unsaved changes may have moved or deleted the step.
    const opened = draft.steps.find(({ id }) => id && id === plan?.steps[stepIndex ?? -1]?.id)
    return { key: opened?.key ?? null, isOpen: !!opened }
  })
  const [isAiOpen, setAiOpen] = useState(false)
  // Undefined for a new step, whose key is null.
  const step = draft.steps.find(({ key }) => key === edited.key)
  // Keeps the key, so the sheet doesn't switch to an empty form while it closes.
  const closeSheet = () => setEdited((current) => ({ ...current, isOpen: false }))

  // If there is a `stepIndex`, the user came from the player and returns there to continue with the changed step. So
  // the course is saved when the user leaves.
  const savesOnLeaving = stepIndex !== undefined
  const [isAsking, setAsking] = useState(false)
  // With unsaved changes, a course that was opened without a `stepIndex` goes straight to the
  // question. It isn't saved unasked.
  const leave = async () => {
    // A new course that isn't saved yet is kept until the next visit.
    if (!savedId || !hasChanges()) navigateBack(appRouter)
    // If a save is already running or fails, the user is asked whether to leave without it.
    else if (savesOnLeaving && !isSaving && (await save())) navigateBack(appRouter)
    else setAsking(true)
  }
  // Saving takes time, so this returns true before the outcome is known, and `leave` navigates by
  // itself later. An open sheet or dialog isn't handled here, so going back doesn't leave the
  // course from under it.
  useBackInterceptor(() => {
    if (!savedId || edited.isOpen || isAiOpen || isAsking) return false
    void leave()
    return true
  })

  // The position comes from the result of the save, because the player opens the saved course and
  // not the draft. If saving fails, the page stays.
  const play = async (key: string) => {
    const saved = await save()
    if (saved) appRouter.push(`/workout/play?id=${encodeURIComponent(saved.plan.id)}&step=${saved.placeOf(key)}`)
  }
  /** Opens the page on which the demonstration is cut. It needs the step's id, so the course is saved first. */
  const cutClip = async (input: WorkoutStepInput, media: StepMedia) => {
    const steps = mergeStepInput(draft.steps, edited.key, input, media)
    // Without an edited key the input became a new step at the end of the list, so its key is read
    // from there.
    const key = edited.key ?? steps.at(-1)!.key
    // The draft is changed before saving, so the input is part of the save and stays in the draft
    // if that fails.
    change({ steps })
    setEdited({ key: null, isOpen: false })
    const saved = await save()
    // Finds the step by its key in the saved plan, since a new step has no id in the list above.
    const stepId = saved?.plan.steps[saved.placeOf(key)]?.id
    if (!saved || !stepId) return
    const query = new URLSearchParams({ planId: saved.plan.id, stepId, title: input.title })
    appRouter.push(`/workout/clip?${query.toString()}`)
  }

  const title = savedId ? '编辑课程' : '新建课程'
  const saveButton = (whileSaving: string) => (
    <Button size="sm" disabled={isSaving} onClick={() => void save()}>
      {isSaving ? whileSaving : '保存'}
    </Button>
  )
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobilePageHeader
            sticky
            title={title}
            onBack={() => void leave()}
            rightContent={<span className="pr-2.5">{saveButton('保存中')}</span>}
          />
          <DesktopPageHeader
            sticky
            title={title}
            titleAlign="start"
            onBack={() => void leave()}
            actions={<span className="pr-2">{saveButton('保存中...')}</span>}
          />
        </>
      }
    >
      <PageContainer
        maxWidth="desktop"
        className="grid grid-cols-1 gap-section pt-2 pb-[calc(var(--safe-area-bottom)+2.5rem)]"
      >
        <PlanSettingsCard draft={draft} onChange={change} />
        <StepListSection
          steps={draft.steps}
          onReorder={(steps) => change({ steps })}
          onAdd={() => setEdited({ key: null, isOpen: true })}
          onAskAi={() => setAiOpen(true)}
          onEdit={(key) => setEdited({ key, isOpen: true })}
          onPlay={(key) => void play(key)}
        />
      </PageContainer>
      <StepFormSheet
        open={edited.isOpen}
        onClose={closeSheet}
        courseId={savedId}
        step={step}
        defaultRestSeconds={draft.restSeconds}
        onSubmit={(input, media) => {
          // Reads the key before the sheet is closed. The step is merged into the current draft,
          // so other changes made in the meantime are kept.
          const { key } = edited
          setDraft((current) => ({ ...current, steps: mergeStepInput(current.steps, key, input, media) }))
          closeSheet()
        }}
        onPreciseClip={(input, media) => void cutClip(input, media)}
      />
      <AiPlanDialog
        open={isAiOpen}
        onClose={() => setAiOpen(false)}
        onApply={(proposed) => {
          setDraft((current) => addProposed(current, proposed))
          // The dialog has already removed the deselected steps, so this counts the ones that were
          // handed over.
          toast.success(`已添加 ${proposed.steps.length} 个动作`)
        }}
      />
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="改动还没保存"
        text="现在离开，没有保存的改动会丢失。"
        cancel="继续编辑"
        confirm="仍要离开"
        onConfirm={() => {
          // Unsaved changes can still be there when the editor is opened again, so leaving without
          // them has to discard them explicitly.
          discardChanges()
          navigateBack(appRouter)
        }}
      />
    </PageLayout>
  )
}
