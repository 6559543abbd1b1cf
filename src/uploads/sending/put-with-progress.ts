import { UploadStepError } from '../failures/upload-errors.ts'

/**
 * Sends the bytes and tells how far they are, in whole percent: only this kind of request can. It
 * never says 100, as the upload is not complete before the service has confirmed it.
 */
export function putUploadWithProgress(
  address: string,
  method: string,
  headers: Record<string, string>,
  file: Blob,
  onProgress: (percent: number) => void,
  signal?: AbortSignal,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    const abort = () => request.abort()
    request.open(method, address)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0)
        onProgress(Math.min(99, Math.round((loaded / total) * 100)))
    }
    // After an answer, an error or an abort alike.
    request.onloadend = () => {
      signal?.removeEventListener('abort', abort)
      const { status } = request
      if (status >= 200 && status < 300) resolve()
      else reject(new UploadStepError('put', status || null))
    }
    signal?.addEventListener('abort', abort)
    // A slice has no type: the browser would add it as a header that was not signed.
    request.send(file.slice())
    if (signal?.aborted) abort()
  })
}
