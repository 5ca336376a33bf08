import { detectSecrets } from './detectSecrets'
import { SecretChip } from './SecretChip'

type SecretSegment = { text: string } | { secret: string }

function splitAtSecrets(text: string): SecretSegment[] {
  const segments: SecretSegment[] = []
  let at = 0
  for (const { start, end, secret } of detectSecrets(text)) {
    segments.push({ text: text.slice(at, start) }, { secret })
    at = end
  }
  return [...segments, { text: text.slice(at) }]
}

/** A text in which every secret is masked until the user wants to see it. */
export function SecretAwareText({ text }: { text: string }) {
  return splitAtSecrets(text).map((segment, index) =>
    'secret' in segment ? <SecretChip key={index} secret={segment.secret} /> : segment.text,
  )
}
