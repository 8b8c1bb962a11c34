import { type LayerImage, readMediaId, type StoredMedia } from '#contracts/features/creator.ts'
import { postFile } from '../../../../shared/local-server.ts'
import { clientImageUploadError } from './inspector/upload-check.ts'

/** Answers what a layer needs to show it, or rejects with the reason for the streamer. */
export async function uploadPicture(file: File | undefined): Promise<LayerImage> {
  const problem = clientImageUploadError(file)
  if (!file || problem) throw new Error(problem)
  const { media, error = '' } = await postFile<StoredMedia>('/creator/media/upload', file)
  if (!media || !readMediaId(media.id)) throw new Error(`Could not upload that file. ${error}`)
  return { mediaId: media.id, name: media.name || file.name, url: media.url }
}
