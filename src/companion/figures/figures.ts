/*
 * Maps each companion id to its drawing. The `Record` type makes a missing figure a type error.
 */
import type { CompanionId } from '../companions'
import { capybara } from './capybara'
import { cat } from './cat'
import { dinosaur } from './dinosaur'
import { duck } from './duck'
import { lanxi } from './lanxi'
import { panda } from './panda'
import type { Figure } from './parts'
import { whale } from './whale'

export const FIGURES: Record<CompanionId, Figure> = { lanxi, panda, capybara, dinosaur, cat, duck, whale }
