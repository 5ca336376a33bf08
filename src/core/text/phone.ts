import { plainDigits } from './readNumber'

const MALAYSIAN = String.raw`601(?:[15]\d{8}|[02-46-9]\d{7})`

export const MAINLAND_MOBILE = /^1[3-9]\d{9}$/
/**
 * Malaysian numbers have their own pattern. Numbers with +86 don't match, because mainland Chinese numbers are used
 * without their country code.
 */
export const INTERNATIONAL_MOBILE = new RegExp(String.raw`^\+(?:${MALAYSIAN}|(?!60|86)[1-9]\d{6,14})$`)
/** A number that can receive an SMS code. */
export const SMS_MOBILE = new RegExp(`${MAINLAND_MOBILE.source}|${INTERNATIONAL_MOBILE.source}`)

/**
 * Converts a number that the user has typed, dictated or pasted to the format that `SMS_MOBILE` expects. Dictated
 * numbers end with a full stop, and numbers copied from contacts contain invisible characters.
 */
export const formatSmsPhoneInput = (text: string): string =>
  plainDigits(text)
    .replace(/[\s().\p{Cf}-]/gu, '')
    .replace(/^\+86(?=\d)/, '')

/** The phone number or user name that the user has typed. A phone number can have any format. */
export function readAccountName(text: string): string {
  const phone = formatSmsPhoneInput(text)
  return SMS_MOBILE.test(phone) ? phone : text.trim()
}
