/** Runs in a browser: draws the sample's pictures and hands them to whoever served the page. */
import { characterFrames, FRAME_SIZE, type Frame, spawnFrames } from '#overlay/boss/art/frames.ts'
import { BOSS_MANIFEST, type BossId } from '#overlay/boss/sprites/manifest.ts'
import doors from '#overlay/shared/art/doors.svg'
import { FRAMES_PER_SECOND, LEVEL_SECONDS, LEVEL_SIZE, type Pictures } from './pictures.ts'

const DOOR_SIZE = 1080
const GROUND = 0.9 * LEVEL_SIZE
/** How much of the picture a figure takes that hasn't come close yet. */
const AFAR = 0.85

function createPen(size: number) {
  const pen = Object.assign(document.createElement('canvas'), { width: size, height: size }).getContext('2d')!
  pen.lineCap = 'round'
  pen.lineJoin = 'round'
  return pen
}

/** Without its address's beginning, which names the type. */
const webp = (pen: CanvasRenderingContext2D) => pen.canvas.toDataURL('image/webp', 0.8).split(',')[1]!

async function drawDoors(hueTurn: number, isMirrored: boolean): Promise<string> {
  const picture = Object.assign(new Image(DOOR_SIZE, DOOR_SIZE), { src: doors })
  await picture.decode()
  const pen = createPen(DOOR_SIZE)
  pen.filter = `hue-rotate(${hueTurn}deg)`
  if (isMirrored) pen.setTransform(-1, 0, 0, 1, DOOR_SIZE, 0)
  pen.drawImage(picture, 0, 0, DOOR_SIZE, DOOR_SIZE)
  return webp(pen)
}

/** Arch behind arch, lit from the far end. */
function drawCorridor(pen: CanvasRenderingContext2D, hue: number): void {
  for (let depth = 0; depth < 7; depth++) {
    const half = 0.62 * LEVEL_SIZE * 0.72 ** depth
    const foot = GROUND + 0.12 * LEVEL_SIZE * (1 - depth / 3)
    pen.beginPath()
    pen.arc(LEVEL_SIZE / 2, foot - 1.1 * half, half, Math.PI, 0)
    pen.lineTo(LEVEL_SIZE / 2 + half, foot)
    pen.lineTo(LEVEL_SIZE / 2 - half, foot)
    pen.closePath()
    pen.fillStyle = `hsl(${hue} 55% ${8 + 8 * depth}%)`
    pen.fill()
    pen.strokeStyle = `hsl(${hue} 45% ${4 + 5 * depth}%)`
    pen.lineWidth = 18 * 0.72 ** depth
    pen.stroke()
  }
}

/** Somebody comes down the corridor, has a look around, and runs at the viewer. */
function drawLevel(boss: BossId, hue: number): string[] {
  const set = BOSS_MANIFEST.find(({ id }) => id === boss)!
  const gait = set.clips.run ? 'run' : 'walk'
  const figure = createPen(2 * FRAME_SIZE)
  figure.scale(2, 2)
  const pen = createPen(LEVEL_SIZE)

  function drawFigure(frames: Frame[], turns: number, size: number): void {
    figure.clearRect(0, 0, FRAME_SIZE, FRAME_SIZE)
    figure.save()
    frames[Math.floor(turns * frames.length) % frames.length]!.draw(figure)
    figure.restore()
    const width = size * LEVEL_SIZE
    // Whoever comes close is seen by the face, not by the feet.
    const foot = GROUND + 0.55 * (size - AFAR) * LEVEL_SIZE
    pen.drawImage(figure.canvas, (LEVEL_SIZE - width) / 2, foot - 0.89 * width, width, width)
  }

  const arrival = spawnFrames(set, gait)
  const rest = characterFrames(set, 'idle')
  const rush = characterFrames(set, gait)
  return Array.from({ length: LEVEL_SECONDS * FRAMES_PER_SECOND }, (_, index) => {
    const time = index / FRAMES_PER_SECOND
    drawCorridor(pen, hue)
    if (time < 2) drawFigure(arrival, Math.min(0.99, time / 2), AFAR)
    else if (time < 4.5) drawFigure(rest, time - 2, AFAR)
    else drawFigure(rush, 1.5 * (time - 4.5), AFAR + 1.6 * (time - 4.5) ** 3)
    // Out of the dark at the beginning, and into it at the end.
    pen.fillStyle = `rgb(8 4 18 / ${Math.max(0, 1 - 2 * time, 3 * (time - 5.6))})`
    pen.fillRect(0, 0, LEVEL_SIZE, LEVEL_SIZE)
    return webp(pen)
  })
}

const pictures: Pictures = {
  doors: await Promise.all([drawDoors(0, false), drawDoors(95, true), drawDoors(-75, false)]),
  levels: [drawLevel('golem', 190), drawLevel('wraith', 265), drawLevel('minotaur', 12)],
}
await fetch('/', { method: 'POST', body: JSON.stringify(pictures) })
