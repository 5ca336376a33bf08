import { plainDigits } from './readNumber'

const MALAYSIAN = String.raw`601(?:[15]\d{8}|[02-46-9]\d{7})`

export const MAINLAND_MOBILE = /^1[3-9]\d{9}$/
/** Malaysian numbers have a form of their own; mainland ones are written without their country code. */
export const INTERNATIONAL_MOBILE = new RegExp(String.raw`^\+(?:${MALAYSIAN}|(?!60|86)[1-9]\d{6,14})$`)
/** A number that can get a code by SMS. */
export const SMS_MOBILE = new RegExp(`${MAINLAND_MOBILE.source}|${INTERNATIONAL_MOBILE.source}`)

/**
 * A number as people type, say or paste it, brought into the form that the patterns expect. Spoken ones end with a stop,
 * and those copied from contacts have characters around them that nobody sees.
 */
export const formatSmsPhoneInput = (text: string): string =>
  plainDigits(text)
    .replace(/[\s().\p{Cf}-]/gu, '')
    .replace(/^\+86(?=\d)/, '')

/** Whom a typed phone number or user name means: a number counts in whatever form it was written. */
export function readAccountName(text: string): string {
  const phone = formatSmsPhoneInput(text)
  return SMS_MOBILE.test(phone) ? phone : text.trim()
}
