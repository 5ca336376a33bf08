import { useState } from 'react'
import { PageContainer } from '@/ui/page/PageContainer'
import { CreateForm, type QuickRecord } from './CreateForm'

/** A place to try the quick form; no page of the app shows it yet. */
export function QuickFormSample() {
  const [record, setRecord] = useState<QuickRecord>()
  return (
    <PageContainer className="grid gap-6 py-6">
      <CreateForm onSubmit={setRecord} onCancel={() => setRecord(undefined)} />
      {record && <pre className="overflow-x-auto text-xs">{JSON.stringify(record, null, 2)}</pre>}
    </PageContainer>
  )
}
