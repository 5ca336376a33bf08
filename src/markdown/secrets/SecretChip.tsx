import { Eye, EyeOff, LoaderCircle } from 'lucide-react'
import { useEffect, useRef, useState, type MouseEvent } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { maskSecretForDisplay, maskSecretsInText } from './detectSecrets'
import { fetchSecret } from './fetchSecret'

interface ChipProps {
  text: string
  state: 'masked' | 'revealed' | 'loading' | 'error'
  onToggle: () => void
}

const BUTTON_NAMES = { masked: '显示密钥', revealed: '隐藏密钥', loading: '正在获取密钥', error: '显示密钥' }

function Chip({ text, state, onToggle }: ChipProps) {
  const Icon = state === 'loading' ? LoaderCircle : state === 'revealed' ? EyeOff : Eye
  const toggle = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    onToggle()
  }
  return (
    <span className="secret-chip" data-state={state}>
      <span className={state === 'revealed' ? 'break-all' : 'whitespace-nowrap'}>{text}</span>
      <button
        type="button"
        title={BUTTON_NAMES[state]}
        aria-label={BUTTON_NAMES[state]}
        disabled={state === 'loading'}
        onClick={toggle}
      >
        <Icon size={12} className={state === 'loading' ? 'animate-spin' : undefined} />
      </button>
    </span>
  )
}

/** A secret in a text. It is masked until the user wants to see it. */
export function SecretChip({ secret }: { secret: string }) {
  const [isRevealed, setIsRevealed] = useState(false)
  return (
    <Chip
      text={isRevealed ? secret : maskSecretForDisplay(secret)}
      state={isRevealed ? 'revealed' : 'masked'}
      onToggle={() => setIsRevealed(!isRevealed)}
    />
  )
}

/** A secret that is stored on the server. Until the user wants to see it, this page has only its masked form. */
function SecretRefChip({ secretId, masked }: { secretId: string; masked: string }) {
  const [state, setState] = useState<ChipProps['state']>('masked')
  const [value, setValue] = useState<string>()
  const [error, setError] = useState('')
  const newest = useRef(0)
  useEffect(() => () => void (newest.current = -1), [])

  const load = async () => {
    const request = ++newest.current
    setState('loading')
    try {
      const secret = await fetchSecret(secretId)
      if (request !== newest.current) return
      setValue(secret.value)
      setState('revealed')
    } catch (failure) {
      if (request !== newest.current) return
      setError(isNotFound(failure) ? '密钥已失效，无法查看完整内容' : '密钥获取失败，请重试')
      setState('error')
    }
  }
  const toggle = () => {
    if (state === 'revealed') setState('masked')
    else if (value) setState('revealed')
    else void load()
  }

  return (
    <>
      <Chip text={(state === 'revealed' && value) || masked.trim() || '*****'} state={state} onToggle={toggle} />
      {state === 'error' && <small className="ml-1 text-xs text-destructive">{error}</small>}
    </>
  )
}

const ATTRIBUTES = /^\{([^}\n]*)\}/
const ID = /(?:^|\s)id=(?:"([^"]*)"|'([^']*)'|([^\s}]+))/

/**
 * Text that the server has written between `%%`. If it has an id, the complete secret can be requested from the server.
 * Otherwise it is masked only if a secret is found in it.
 */
export function SecretSpan({ content }: { content: string }) {
  const attributes = ATTRIBUTES.exec(content)
  const text = attributes ? content.slice(attributes[0].length) : content
  const id = attributes && ID.exec(attributes[1]!)
  if (id) return <SecretRefChip secretId={id[1] ?? id[2] ?? id[3]!} masked={maskSecretsInText(text)} />
  return maskSecretsInText(text) === text ? text : <SecretChip secret={text} />
}
