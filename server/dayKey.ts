/** YYYY-MM-DD of a moment in this computer's time zone, which is the app's as well; today without one. */
export const dayKey = (moment: Date | number | string = Date.now()): string => new Date(moment).toLocaleDateString('sv')
