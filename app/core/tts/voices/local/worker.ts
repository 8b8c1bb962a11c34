import { constants, setPriority } from 'node:os'
import { Worker } from 'node:worker_threads'
import { tolerate } from '../../../tolerate.ts'
import type { ClipRequest, WorkerMessage } from './messages.ts'
import { createModel } from './model.ts'

/** The process that runs the local voice. Its argument is the model's folder. */

// The game and the encoder come first. On Linux only threads that start after this inherit it.
tolerate('lowering the priority of the local voice', () =>
  setPriority(constants.priority.PRIORITY_BELOW_NORMAL),
)

// Windows ends a child with its parent. Elsewhere a thread has to watch, since ours hears nothing while it computes.
if (process.platform !== 'win32') new Worker(new URL('./end-with-parent.ts', import.meta.url)).unref()

const model = createModel(process.argv[2]!)

function post(message: WorkerMessage): void {
  if (process.connected) process.send?.(message)
}

process.on('message', async (request: ClipRequest) => {
  const clip = model.synthesize(request)
  post({ type: 'status', status: model.getStatus() })
  const wav = await clip
  const status = model.getStatus()
  post({ type: 'status', status })
  post({ type: 'result', id: request.id, wav, loadFailed: !status.ready && !status.loading })
})
post({ type: 'ready' })
