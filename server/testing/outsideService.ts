import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';

/**
 * A local server in place of an outside service. What `answer` returns is sent as JSON; when it returns nothing, it has
 * answered by itself, or never will.
 */
export async function startOutsideService(
  answer: (request: IncomingMessage, body: Buffer, response: ServerResponse) => unknown,
) {
  // An idle connection that is closed just as the next request is sent fails that request.
  const server = createServer({ keepAliveTimeout: 0 }, async (request, response) => {
    const reply = await answer(request, await buffer(request), response);
    if (reply !== undefined) response.setHeader('Content-Type', 'application/json').end(JSON.stringify(reply));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  return { url, stop: () => void server.close().closeAllConnections() };
}
