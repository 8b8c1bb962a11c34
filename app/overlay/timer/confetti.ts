import { element } from '../shared/element.ts'

const PIECES = 130
const COLORS = ['#ff5fa2', '#a855f7', '#38bdf8', '#fde047', '#4ade80', '#fb923c']
const FADE_SECONDS = 0.35

const between = (min: number, max: number) => min + Math.random() * (max - min)
const anyAngle = () => between(0, 2 * Math.PI)

/** Lengths are pixels and times are seconds. `scale` suits them to the width of the source. */
function createPiece(scale: number) {
  const angle = anyAngle()
  const speed = between(350, 1100) * scale
  const size = Math.max(scale, 0.8)
  return {
    x: innerWidth / 2 + between(-60, 60) * scale,
    y: innerHeight / 2 + between(-20, 20) * scale,
    speedX: Math.cos(angle) * speed,
    speedY: Math.sin(angle) * speed - 380 * scale,
    gravity: 1500 * scale,
    rotation: anyAngle(),
    spin: between(-7, 7),
    flip: anyAngle(),
    width: between(10, 20) * size,
    height: between(6, 14) * size,
    isDisc: Math.random() < 0.3,
    color: COLORS[Math.floor(between(0, COLORS.length))]!,
    lifeLeft: between(1.2, 2),
  }
}

type Piece = ReturnType<typeof createPiece>

function move(piece: Piece, seconds: number): void {
  piece.lifeLeft -= seconds
  piece.speedX *= 0.3 ** seconds
  piece.speedY = (piece.speedY + piece.gravity * seconds) * 0.6 ** seconds
  piece.x += piece.speedX * seconds
  piece.y += piece.speedY * seconds
  piece.rotation += piece.spin * seconds
  piece.flip += 9 * seconds
}

function draw(context: CanvasRenderingContext2D, piece: Piece): void {
  const { width, height } = piece
  context.save()
  context.globalAlpha = Math.min(1, piece.lifeLeft / FADE_SECONDS)
  context.fillStyle = piece.color
  context.translate(piece.x, piece.y)
  context.rotate(piece.rotation)
  context.scale(1, Math.cos(piece.flip))
  context.beginPath()
  if (piece.isDisc) context.arc(0, 0, 0.6 * height, 0, 2 * Math.PI)
  else context.rect(-width / 2, -height / 2, width, height)
  context.fill()
  context.restore()
}

/** Bursts from the middle of the page, where the readout stands. Between bursts it draws no frames. */
export function createConfetti() {
  const canvas = element('canvas')
  canvas.id = 'timer-confetti'
  canvas.hidden = true
  document.body.append(canvas)
  let request = 0

  return function burst(): void {
    const context = canvas.getContext('2d')
    if (!context) return
    Object.assign(canvas, { width: innerWidth, height: innerHeight, hidden: false })
    const scale = Math.min(1.2, Math.max(0.6, innerWidth / 1920))
    let pieces = Array.from({ length: PIECES }, () => createPiece(scale))
    let lastTime: number | undefined

    const frame = (time: number) => {
      const seconds = lastTime === undefined ? 0.016 : Math.min(0.05, (time - lastTime) / 1000)
      lastTime = time
      for (const piece of pieces) move(piece, seconds)
      pieces = pieces.filter(piece => piece.lifeLeft > 0)
      context.clearRect(0, 0, canvas.width, canvas.height)
      for (const piece of pieces) draw(context, piece)
      if (pieces.length > 0) request = requestAnimationFrame(frame)
      else canvas.hidden = true
    }
    cancelAnimationFrame(request)
    request = requestAnimationFrame(frame)
  }
}
