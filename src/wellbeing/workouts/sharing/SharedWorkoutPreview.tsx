/*
 * Shows a shared plan as a cover card, a numbered list of steps and an import button. The plan
 * arrives complete through props, so the card and the steps are plain rendering, and only the
 * button has state. It needs just the token: a signed-in user's click imports the plan and then
 * opens the new copy in the editor, while other users go to the login page with this address as
 * the way back.
 */
import { Download, User } from 'lucide-react'
import { useState } from 'react'
import { toast } from 'sonner'
import { useAuth } from '@/auth/useAuth'
import { useIsOnView } from '@/core/activity/useIsOnView'
import { appRouter } from '@/core/navigation/appRouter'
import { generateUuid } from '@/core/storage/generateUuid'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { WorkoutApi, type SharedWorkoutPlan } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { Surface } from '@/ui/overlays/Surface'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { KindTag } from '../KindTag'
import { roughMinutes } from '../roughMinutes'

interface SharedWorkoutPreviewProps {
  plan: SharedWorkoutPlan
  token: string
}

/** The import button sticks to the bottom of the screen on phones, and is below the cover on wide windows. */
export const SharedWorkoutPreview = ({ plan, token }: SharedWorkoutPreviewProps) => (
  <div className="flex grow flex-col gap-stack lg:grid lg:grow-0 lg:grid-cols-[minmax(0,2fr)_minmax(0,3fr)] lg:grid-rows-[auto_1fr] lg:items-start lg:gap-x-5 lg:gap-y-4 lg:pb-10">
    <Surface className="overflow-hidden rounded-card">
      {plan.coverUrl ? (
        <OfflineAwareImage src={plan.coverUrl} alt="" className="aspect-video w-full object-cover" />
      ) : (
        <span className="grid aspect-video place-items-center bg-fill text-muted-foreground">
          <VelmorineWorkout size={56} strokeWidth={1} aria-hidden />
        </span>
      )}
      <div className="px-4 pt-4 pb-4.5">
        <h2 className="flex items-baseline gap-2 text-lg">
          <span className="truncate font-semibold">{plan.title}</span>
          {plan.category && <KindTag>{plan.category}</KindTag>}
        </h2>
        <p className="mt-1 flex items-center gap-1.5 text-xs text-muted-foreground">
          <User size={14} aria-hidden />
          {plan.authorName} 分享 · 来自公共空间
        </p>
        <p className="text-xs text-muted-foreground tabular-nums">
          {plan.stepCount} 个动作 · {roughMinutes(plan.plannedSeconds)}
          {plan.importCount > 0 && ` · 已被导入 ${plan.importCount} 次`}
        </p>
        {plan.description && <p className="mt-3 text-sm text-pretty wrap-anywhere break-keep">{plan.description}</p>}
      </div>
    </Surface>
    <Surface className="overflow-hidden rounded-card lg:col-start-2 lg:row-span-2 lg:row-start-1">
      <ol>
        {plan.steps.map((step, at) => (
          // The steps have no ids. Their order doesn't change here, so the index is a stable key.
          <SharedStep key={at} step={step} place={at + 1} />
        ))}
      </ol>
    </Surface>
    <div className="pointer-events-none sticky bottom-0 z-float -mx-gutter mt-auto bg-linear-to-b from-transparent to-background to-[2.5rem] px-gutter pt-12 pb-[calc(var(--safe-area-bottom)+.75rem)] *:pointer-events-auto lg:static lg:mx-0 lg:mt-0 lg:bg-none lg:p-0">
      <ImportButton token={token} />
    </div>
  </div>
)

function ImportButton({ token }: { token: string }) {
  // While the session is still loading, `isAuthenticated` can't be relied on. The button stays
  // disabled then, so that a signed-in user isn't sent to the login page by an early click.
  const { isAuthenticated, isLoading } = useAuth()
  const { isBusy, run } = useBusy()
  /** Sent with each retry, so that a lost response doesn't lead to a second import. */
  const [clientId] = useState(generateUuid)
  // Read through `.current` after the import has finished, because the user may have left in the
  // meantime. The toast still appears then, but the editor isn't pushed over the view they went
  // to.
  const isOnView = useIsOnView()
  const take = () =>
    run(async () => {
      // A rejected import skips the toast and the navigation below, and `clientId` stays the same
      // for the next click.
      const { id } = await WorkoutApi.importPlan(token, clientId)
      toast.success('导入成功，已加入我的课程')
      if (isOnView.current) appRouter.push(`/workout/editor?id=${encodeURIComponent(id)}`)
    }, '导入失败')
  // After signing in the user returns to this page.
  const signIn = () => {
    // The path and query are encoded as one value, so that their own `?` and `&` don't end the
    // `next` parameter. For example, `/workout/share?token=k9` becomes
    // `/login?next=%2Fworkout%2Fshare%3Ftoken%3Dk9`.
    const { pathname, search } = window.location
    appRouter.push(`/login?next=${encodeURIComponent(pathname + search)}`)
  }
  // The label and the click action both depend on `isAuthenticated`, so they have to change
  // together.
  return (
    <Button
      className="w-full"
      disabled={isLoading}
      busy={isBusy}
      onClick={() => (isAuthenticated ? void take() : signIn())}
    >
      {!isBusy && <Download size={16} aria-hidden />}
      {isAuthenticated ? '导入到我的课程' : '登录后导入'}
    </Button>
  )
}

function SharedStep({ step, place }: { step: SharedWorkoutPlan['steps'][number]; place: number }) {
  const { title, type, durationSeconds, reps, sets, restSeconds, instruction, aiDetail } = step
  // A video's own URL can't be drawn as an image, so its thumbnail is used. Without a picture the
  // tile shows the step's number instead.
  const picture = step.mediaType === 'video' ? (step.mediaThumbnailUrl ?? undefined) : step.mediaUrl
  // Conditions that don't hold leave `false` here, which is filtered out before joining. A `reps`
  // step with 12 reps, 3 sets and 30 seconds of rest reads `次数 12 个 · 3 组 · 休息 30s`; with one set
  // and no rest, only the first part remains.
  const facts = [
    type === 'reps' ? `次数 ${reps ?? 0} 个` : `时长 ${durationSeconds ?? 0}s`,
    sets > 1 && `${sets} 组`,
    !!restSeconds && `休息 ${restSeconds}s`,
  ]
  return (
    <li className="relative flex gap-3.5 px-4 py-3.5 before:absolute before:top-0 before:right-0 before:left-21.5 before:h-px before:bg-border first:before:hidden">
      <span className="grid size-14 shrink-0 place-items-center overflow-hidden rounded-inner bg-fill text-lg text-muted-foreground">
        {picture ? <OfflineAwareImage src={picture} alt="" className="size-full object-cover" /> : place}
      </span>
      <div className="min-w-0 grow">
        <h3 className="flex items-baseline gap-2 text-base leading-5.5 tablet:text-sm tablet:leading-5.5">
          <span className="truncate font-semibold">{title}</span>
          <KindTag>{type === 'reps' ? '次数' : '时长'}</KindTag>
        </h3>
        <p className="text-xs text-muted-foreground tabular-nums">{facts.filter(Boolean).join(' · ')}</p>
        {instruction && <p className="mt-1.5 line-clamp-2 text-sm text-pretty wrap-anywhere">{instruction}</p>}
        {aiDetail && (
          <p className="mt-1.5 line-clamp-2 text-sm wrap-anywhere text-muted-foreground">
            <StatusBadge tone="soft">AI 识别</StatusBadge> {aiDetail}
          </p>
        )}
      </div>
    </li>
  )
}
