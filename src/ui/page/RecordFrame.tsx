import type { ReactNode } from 'react'
import { PageHeader } from './PageHeader'
import { PageLayout } from './PageLayout'
import { RecordStates, type RecordStatesProps } from './RecordStates'

interface RecordFrameProps<T> extends Omit<RecordStatesProps<T>, 'exit'> {
  title: string
  /** Buttons at the right of the header. */
  actions?: ReactNode
  titleLayout?: 'center' | 'flow'
  onBack: () => void
}

/**
 * The page of one record. The title and the back button are always shown, also while the record is loading, failed, not
 * available offline or deleted.
 */
export function RecordFrame<T>({ title, actions, titleLayout, onBack, ...record }: RecordFrameProps<T>) {
  return (
    <PageLayout
      fullHeight
      header={<PageHeader title={title} titleLayout={titleLayout} onBack={onBack} actions={actions} />}
    >
      <RecordStates {...record} exit={{ label: '返回', onPress: onBack }} />
    </PageLayout>
  )
}
