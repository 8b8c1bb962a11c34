import type { Router } from 'express'
import { Refusal } from '#contracts/api.ts'
import { MAX_GIF_BYTES, type StoredMedia } from '#contracts/features/creator.ts'
import type { Creator } from '#core/creator/creator.ts'
import { MEDIA_TOO_LARGE } from '#core/creator/media.ts'
import { orRefuse } from '../../http/refusals.ts'
import { readUpload, readUploadBody, sendStoredFile } from '../../http/upload.ts'

const UPLOAD = { defaultFileName: 'upload.png', nameHeader: 'x-media-name' }

export function addMediaRoutes(router: Router, { media }: Creator): void {
  router.post(
    '/creator/media/upload',
    readUploadBody(MAX_GIF_BYTES, MEDIA_TOO_LARGE),
    async (request, response) => {
      const upload = readUpload(request, UPLOAD)
      if (!upload?.bytes.length) throw new Refusal(400, 'Media file is required.')
      const saved = await orRefuse(new Refusal(400, 'Could not save uploaded media.'), () =>
        media.saveUpload(upload),
      )
      if ('problem' in saved) throw new Refusal(400, saved.problem)
      response.json({ status: 'ok', media: saved.media, ...saved.media } satisfies StoredMedia)
    },
  )

  router.get('/creator/media/:mediaId/file', async (request, response, next) => {
    const notFound = new Refusal(404, 'Media not found.')
    const file = await orRefuse(notFound, () => media.findFile(request.params.mediaId))
    if (!file) throw notFound
    sendStoredFile(response, file, () => next(notFound))
  })
}
