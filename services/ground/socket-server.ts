/*
 * Joins real Socket.IO connections to the transport-neutral `Sockets`. During the handshake a
 * middleware awaits `admit` and keeps the function that it returns in `socket.data`; once the
 * client is connected, that function takes the socket's `Wire` and gives back the end to which
 * events and the disconnect go.
 */
import type { Server as HttpServer } from 'node:http'
import { type Namespace, Server, type Socket } from 'socket.io'
import { Refusal } from './router.ts'
import { Broken, type Sockets, type Wire } from './sockets.ts'

const wireOf = (socket: Socket): Wire => ({
  send: (event, payload) => socket.emit(event, payload),
  // Socket.IO clients reconnect by themselves after a broken transport, but not after a disconnect
  // by the server.
  close: (how) => (how === 'ended' ? socket.disconnect(true) : socket.conn.close()),
})

/** Lets real Socket.IO clients talk to the services. */
export function serveSockets(server: HttpServer, sockets: Sockets) {
  const io = new Server(server, {
    transports: ['websocket'],
    serveClient: false,
    allowRequest: (_request, decide) => decide(null, !sockets.isDown()),
  })

  function serve(namespace: Namespace | ReturnType<typeof io.of>): void {
    namespace.use(async (socket, next) => {
      try {
        const address = new URL(socket.nsp.name, `http://${socket.handshake.headers.host}`)
        socket.data.handOver = await sockets.admit(address, socket.handshake.auth)
        next()
      } catch (error) {
        // `next` is not called here, so the client gets no refusal, only a lost connection.
        if (error instanceof Broken) socket.conn.close()
        else if (error instanceof Refusal) next(error)
        else throw error
      }
    })
    namespace.on('connection', (socket) => {
      const end = socket.data.handOver(wireOf(socket))
      socket.onAny((event, payload, acknowledge) => {
        // An event without a payload has its acknowledgement in that place.
        if (typeof payload === 'function') end.receive(event, null, payload)
        else end.receive(event, payload, acknowledge)
      })
      socket.on('disconnect', end.closed)
    })
  }
  serve(io.of('/'))
  // Matches every name longer than `/`, so that `admit` also judges unknown namespaces.
  serve(io.of(/^\/./))

  return {
    close(): void {
      // The services hear of it now, and not when the last client has noticed.
      sockets.cut()
      io.engine.close()
    },
  }
}
