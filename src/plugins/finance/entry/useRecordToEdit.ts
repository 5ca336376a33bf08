import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { financeApi, type FinanceRecord } from '@/services/financeApi'

/** A bill as the server has it now: with an older copy, saving would undo what another device has changed. */
export function useRecordToEdit(id: string | null) {
  const [answer, setAnswer] = useState<{ record?: FinanceRecord; hasFailed: boolean }>()
  const [tries, setTries] = useState(0)
  useEffect(() => {
    if (id === null) return
    let isWanted = true
    financeApi.getRecord(id).then(
      (record) => isWanted && setAnswer({ record, hasFailed: false }),
      (failure: unknown) => {
        appLogger.warnUnlessTransient('[Finance] 读取账单失败', failure)
        if (isWanted) setAnswer({ hasFailed: true })
      },
    )
    return () => {
      isWanted = false
    }
  }, [id, tries])
  const retry = () => {
    setAnswer(undefined)
    setTries((count) => count + 1)
  }
  return { record: answer?.record, hasFailed: answer?.hasFailed === true, isLoading: id !== null && !answer, retry }
}
