import type { Request } from 'express'
import { withoutExtension } from '../../../contracts/features/sound-library.ts'

const DEFAULT_FILE_NAME = 'upload.mp3'

export interface Upload {
  bytes: Buffer
  fileName: string
  name: string
  contentType: string
}

interface FormPart {
  field?: string
  fileName?: string
  contentType: string
  content: Buffer
}

function parameter(header: string, name: string): string | undefined {
  const [, doubleQuoted, singleQuoted] =
    new RegExp(`;\\s*${name}=(?:"([^"]*)"|'([^']*)')`, 'i').exec(header) ?? []
  return doubleQuoted ?? singleQuoted
}

function readPart(part: Buffer): FormPart | undefined {
  const headersEnd = part.indexOf('\r\n\r\n')
  if (headersEnd < 0) return undefined
  const headers = part.toString('utf8', 0, headersEnd)
  const header = (name: string) => new RegExp(`^${name}:(.*)`, 'im').exec(headers)?.[1] ?? ''
  const content = part.subarray(headersEnd + 4)
  return {
    field: parameter(header('content-disposition'), 'name'),
    fileName: parameter(header('content-disposition'), 'filename'),
    contentType: header('content-type'),
    content: content.subarray(-2).toString() === '\r\n' ? content.subarray(0, -2) : content,
  }
}

/** The platform's own reader would call a part without a type "text/plain", and we take those for audio. */
function parseMultipartUpload(body: Buffer, contentType: string): Upload | undefined {
  const boundary = /boundary=["']?([^"';]+)/i.exec(contentType)?.[1]?.trim()
  if (!boundary) return undefined
  const delimiter = `--${boundary}`
  let file: FormPart | undefined
  let name: string | undefined
  let start = body.indexOf(delimiter)
  while (start >= 0) {
    const end = body.indexOf(delimiter, start + delimiter.length)
    const part = end < 0 ? undefined : readPart(body.subarray(start + delimiter.length, end))
    if (part?.field === 'file' && part.fileName !== undefined) file ??= part
    if (part?.field === 'name' && part.fileName === undefined) name ??= part.content.toString()
    start = end
  }
  if (!file) return undefined
  const fileName = file.fileName || DEFAULT_FILE_NAME
  return {
    bytes: file.content,
    fileName,
    name: name ?? withoutExtension(fileName),
    contentType: file.contentType,
  }
}

/** From a form, or from a body that is the sound itself. */
export function readUpload(request: Request): Upload | undefined {
  const { body, query } = request
  if (!Buffer.isBuffer(body)) return undefined
  const contentType = request.get('content-type') ?? ''
  if (/multipart\/form-data/i.test(contentType)) return parseMultipartUpload(body, contentType)
  const fileName = request.get('x-file-name') || String(query.filename || DEFAULT_FILE_NAME)
  const name = request.get('x-sound-name') || String(query.name || withoutExtension(fileName))
  return { bytes: body, fileName, name, contentType }
}
