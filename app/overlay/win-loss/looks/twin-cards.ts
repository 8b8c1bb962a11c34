import './twin-cards.css'
import { sideBySide, twoSides } from '../view.ts'

export const twinCards = () => twoSides(sideBySide('twin', 'card column floating'))
