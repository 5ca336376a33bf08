import type { ConnectorConnection, ConnectorVendor, Credentials } from '@/services/ConnectorsApi'

/** Marks a connection that Feishu itself has authorised. */
const OAUTH_FIELD = 'feishu_oauth'

export const isAuthorised = ({ configuredFields }: ConnectorConnection): boolean =>
  configuredFields.includes(OAUTH_FIELD)

/** "飞书", then "飞书 2". */
export function freeName({ name }: ConnectorVendor, connections: readonly ConnectorConnection[]): string {
  const isTaken = (wished: string) => connections.some((connection) => connection.name === wished)
  let wished = name
  for (let number = 2; isTaken(wished); number++) wished = `${name} ${number}`
  return wished
}

/** Only what was typed. */
export const typedCredentials = (credentials: Credentials): Credentials =>
  Object.fromEntries(Object.entries(credentials).filter(([, value]) => value.trim()))

export const isComplete = ({ credentialFields }: ConnectorVendor, credentials: Credentials): boolean =>
  credentialFields.every(({ key, required }) => !required || !!credentials[key]?.trim())
