import express, { type Request, type RequestHandler, type Response } from 'express'
import { Refusal } from '#contracts/api.ts'
import { withoutExtension } from '#contracts/features/sound-library.ts'

/** Room for the form around the largest file. */
const FORM_BYTES = 128 * 1024

interface UploadKind {
  defaultFileName: string
  /** Carries the name that lists show, where there is no form. */
  nameHeader: string
}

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

/** The platform's own reader would call a part without a type "text/plain", and we accept a part without one. */
function parseMultipartUpload(body: Buffer, contentType: string, kind: UploadKind): Upload | undefined {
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
  const fileName = file.fileName || kind.defaultFileName
  return {
    bytes: file.content,
    fileName,
    name: name ?? withoutExtension(fileName),
    contentType: file.contentType,
  }
}

/** Stands before a route that calls `readUpload`. */
export function readUploadBody(maxFileBytes: number, tooLarge: string): RequestHandler {
  const readBytes = express.raw({ type: () => true, limit: maxFileBytes + FORM_BYTES })
  return (request, response, next) =>
    readBytes(request, response, error =>
      next(error?.type === 'entity.too.large' ? new Refusal(413, tooLarge) : error),
    )
}

/** From a form, or from a body that is the file itself. */
export function readUpload(request: Request, kind: UploadKind): Upload | undefined {
  const { body, query } = request
  if (!Buffer.isBuffer(body)) return undefined
  const contentType = request.get('content-type') ?? ''
  if (/multipart\/form-data/i.test(contentType)) return parseMultipartUpload(body, contentType, kind)
  const fileName = request.get('x-file-name') || String(query.filename || kind.defaultFileName)
  const name = request.get(kind.nameHeader) || String(query.name || withoutExtension(fileName))
  return { bytes: body, fileName, name, contentType }
}

/** Hands an upload back. */
export function sendStoredFile(
  response: Response,
  file: { path: string; type: string },
  onMissing: () => void,
): void {
  const headers = { 'Content-Type': file.type, 'Cache-Control': 'no-store' }
  // The data root often lies below a folder such as ".config".
  response.sendFile(file.path, { headers, dotfiles: 'allow' }, error => {
    if (error && !response.headersSent) onMissing()
  })
}
