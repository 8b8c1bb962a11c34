import './simple.css'
import { sideBySide, twoSides } from '../view.ts'

export const simple = () => twoSides(sideBySide('simple', 'side'))
