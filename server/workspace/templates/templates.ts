import type { Template } from '../types.ts'
import { babyCare } from './baby.ts'
import { developer } from './developer.ts'
import { opc } from './opc.ts'
import { product } from './product.ts'
import { study } from './study.ts'
import { teacher } from './teacher.ts'

/** In the order in which the app shows them. */
export const TEMPLATES: readonly Template[] = [study, teacher, product, developer, opc, babyCare]
