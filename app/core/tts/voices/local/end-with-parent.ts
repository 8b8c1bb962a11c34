import { Socket } from 'node:net'

// Standard input is a pipe from the parent, which closes however that one ends.
new Socket({ fd: 0, writable: false }).on('close', () => process.kill(process.pid, 'SIGKILL')).resume()
