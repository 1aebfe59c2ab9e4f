import type { AddressInfo } from 'node:net';
import { createApp } from './app.ts';
import { moveToPostgres } from './db/moveToPostgres.ts';
import { BadSetting, readSettings, type Settings } from './settings.ts';

const settings = readSettings();
const isMoving = process.argv[2] === 'move-to-postgres';

async function start(): Promise<void> {
  const { app } = await createApp(settings);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => app.close());
  await app.listen({ host: settings.host, port: settings.port });
  const { port } = app.server.address() as AddressInfo; // PORT=0 takes any free one
  console.log(`Velmora runs at ${settings.publicUrl ?? `http://localhost:${port}`}`);
}

async function move(): Promise<void> {
  const count = await moveToPostgres(settings);
  console.log(`All ${count} rows are in the new database. Start the server with this DATABASE_URL from now on.`);
}

try {
  await (isMoving ? move() : start());
} catch (error) {
  const reason = error instanceof BadSetting ? error.message : plainReason(error as NodeJS.ErrnoException, settings);
  if (!reason) throw error;
  console.error(`${isMoving ? 'Nothing was moved' : 'Velmora cannot start'}: ${reason}`);
  process.exit(1);
}

/** For errors that the operator can fix. Anything else is a fault of ours and keeps its trace. */
function plainReason(
  { code = '', syscall, message }: NodeJS.ErrnoException,
  { port, dataFolder, databaseUrl }: Settings,
) {
  if (code === 'EADDRINUSE') return `port ${port} is taken. Choose another with PORT=8081.`;
  if (code === 'EACCES' && syscall === 'listen') return `port ${port} is not allowed. Choose another with PORT=8081.`;
  if (code === 'ERR_SOCKET_BAD_PORT') return 'PORT must be a number from 0 to 65535.';
  if (syscall === 'mkdir' || syscall === 'access' || syscall === 'open') {
    return `the data folder ${dataFolder} cannot be written. Choose another with DATA_DIR.`;
  }
  if (databaseUrl && (syscall === 'connect' || syscall === 'getaddrinfo')) {
    return 'the database at DATABASE_URL does not answer.';
  }
  // PostgreSQL's codes for a wrong user or password, a missing database and missing rights.
  if (/^(28|3D|42501)/.test(code)) return `the database at DATABASE_URL refuses: ${message}.`;
  return undefined;
}
