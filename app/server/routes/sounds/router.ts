import { extname } from 'node:path'
import express, { Router } from 'express'
import { compactText } from '#contracts/aliases.ts'
import { Refusal } from '#contracts/api.ts'
import { MIN_SEARCH_LENGTH, type StoredSound } from '#contracts/features/sound-library.ts'
import { recordOf } from '#contracts/readers.ts'
import {
  ADPCM_NOT_PLAYED,
  ALLOWED_EXTENSIONS,
  AUDIO_CONTENT_TYPES_BY_EXTENSION,
  extensionFromUrlOrName,
  isAdpcm,
  isPlainlyNoAudio,
  MAX_AUDIO_BYTES,
  TOO_LARGE,
  TYPE_NOT_ALLOWED,
  validateContentType,
} from '#core/sounds/audio-file.ts'
import { absolutePathFromLocalPath } from '#core/sounds/library.ts'
import { FALLBACK_NAME, validateMyinstantsAudioUrl } from '#core/sounds/myinstants-page.ts'
import { capName } from '#core/sounds/sound-name.ts'
import type { Engines } from '../../engines.ts'
import { answer } from '../../http/answer.ts'
import { answerRefusal, localOnly, orRefuse } from '../../http/refusals.ts'
import { readUpload, readUploadBody, sendStoredFile } from '../../http/upload.ts'

const UPLOAD = { defaultFileName: 'upload.mp3', nameHeader: 'x-sound-name' }
const MAX_SEARCH_LENGTH = 80
const NOT_FOUND = 'Sound not found.'

function cleanSoundId(value: string): string {
  const id = compactText(value).slice(0, 120)
  if (!/^[\w.:-]+$/.test(id)) throw new Refusal(400, 'Invalid sound id.')
  return id
}

export function createSoundsRouter({
  soundLibrary,
  myinstants,
}: Pick<Engines, 'soundLibrary' | 'myinstants'>): Router {
  const router = Router()

  function findSound(soundId: string) {
    const sound = soundLibrary.find(cleanSoundId(soundId))
    if (!sound) throw new Refusal(404, NOT_FOUND)
    return sound
  }

  router.use('/sounds', localOnly)

  router.post('/sounds/upload', readUploadBody(MAX_AUDIO_BYTES, TOO_LARGE), async (request, response) => {
    const upload = readUpload(request, UPLOAD)
    if (!upload?.bytes.length) throw new Refusal(400, 'Audio file is required.')
    const { bytes, fileName, name, contentType } = upload
    if (bytes.length > MAX_AUDIO_BYTES) throw new Refusal(400, TOO_LARGE)
    const extension = extensionFromUrlOrName(fileName)
    if (!ALLOWED_EXTENSIONS.has(extension) || !validateContentType(contentType) || isPlainlyNoAudio(bytes)) {
      throw new Refusal(400, TYPE_NOT_ALLOWED)
    }
    if (isAdpcm(bytes)) throw new Refusal(400, ADPCM_NOT_PLAYED)
    const sound = await orRefuse(new Refusal(400, 'Could not save uploaded sound.'), () =>
      soundLibrary.saveSoundBuffer({ bytes, name: name || fileName, source: 'upload', extension }),
    )
    response.json({ status: 'ok', sound } satisfies StoredSound)
  })

  router.get('/sounds/:soundId/file', (request, response, next) => {
    const path = absolutePathFromLocalPath(findSound(request.params.soundId).localPath)
    const type = path && AUDIO_CONTENT_TYPES_BY_EXTENSION.get(extname(path).toLowerCase())
    if (!path || !type) throw new Refusal(404, NOT_FOUND)
    sendStoredFile(response, { path, type }, () => next(new Refusal(404, NOT_FOUND)))
  })

  answer(router, 'DELETE /sounds/:soundId', (_body, { params }) => {
    if (!soundLibrary.remove(findSound(params.soundId)))
      throw new Refusal(500, 'Could not delete sound file.')
    return { status: 'ok' }
  })

  answer(router, 'GET /sounds/myinstants/search', async ({ q, name }) => {
    const text = compactText(q || name).slice(0, MAX_SEARCH_LENGTH)
    if (text.length < MIN_SEARCH_LENGTH) throw new Refusal(400, 'Search query must be at least 2 characters.')
    const unavailable = new Refusal(502, 'Sound search is unavailable right now.', { results: [] })
    return { results: await orRefuse(unavailable, () => myinstants.search(text)) }
  })

  router.post('/sounds/myinstants/apply', express.json({ limit: '16kb' }))
  answer(router, 'POST /sounds/myinstants/apply', async body => {
    const { mp3Url, name } = recordOf(body)
    const address = typeof mp3Url === 'string' && validateMyinstantsAudioUrl(mp3Url)
    if (!address) throw new Refusal(400, 'Invalid Myinstants audio URL.')
    const sound = await orRefuse(new Refusal(400, 'Could not save that sound.'), async () => {
      const download = await myinstants.download(address)
      if ('problem' in download) throw new Refusal(400, download.problem)
      return soundLibrary.saveSoundBuffer({
        bytes: download.bytes,
        name: capName(name, FALLBACK_NAME),
        source: 'myinstants',
        extension: extensionFromUrlOrName(address),
      })
    })
    return { status: 'ok', sound }
  })

  router.use(answerRefusal)
  return router
}
