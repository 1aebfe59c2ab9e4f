import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

// Runs a command with TEST_DATABASE_URL naming a throw-away PostgreSQL:
//   node tests/withPostgres.ts vitest run --project node server

const isRoot = process.getuid?.() === 0;
const programs = findPrograms() ?? install();
// PostgreSQL refuses to run as root.
const asUser = isRoot ? ['setpriv', '--reuid=postgres', '--regid=postgres', '--clear-groups'] : [];
const run = (program: string, ...args: string[]) => {
  const [command = '', ...rest] = [...asUser, join(programs, program), ...args];
  execFileSync(command, rest, { cwd: tmpdir(), stdio: ['ignore', 'ignore', 'inherit'] });
};

const folder = mkdtempSync(join(tmpdir(), 'velmora-postgres-'));
if (isRoot) execFileSync('chown', ['postgres', folder]);
const data = join(folder, 'data');
const port = await freePort();
let exitCode = 1;
try {
  run('initdb', '-D', data, '-U', 'postgres', '-A', 'trust', '-E', 'UTF8', '--no-sync');
  const options = `-p ${port} -k ${folder} -c listen_addresses=127.0.0.1 -c max_connections=300 -c fsync=off`;
  run('pg_ctl', '-D', data, '-l', join(folder, 'log'), '-o', options, '-w', 'start');
  exitCode = await runCommand(`postgres://postgres@127.0.0.1:${port}/postgres`);
} finally {
  if (existsSync(join(data, 'postmaster.pid'))) run('pg_ctl', '-D', data, '-m', 'immediate', 'stop');
  rmSync(folder, { recursive: true });
}
process.exit(exitCode);

function runCommand(databaseUrl: string) {
  const [command = '', ...args] = process.argv.slice(2);
  const child = spawn(command, args, { stdio: 'inherit', env: { ...process.env, TEST_DATABASE_URL: databaseUrl } });
  // The command gets the signal too; the database goes when it has ended.
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => child.kill(signal));
  return new Promise<number>((resolve, reject) => {
    child.on('error', reject);
    child.on('exit', (code) => resolve(code ?? 1));
  });
}

function findPrograms() {
  const debian = '/usr/lib/postgresql';
  const versions = existsSync(debian) ? readdirSync(debian).sort((a, b) => Number(b) - Number(a)) : [];
  return [...versions.map((version) => join(debian, version, 'bin')), ...(process.env.PATH ?? '').split(':')].find(
    (place) => existsSync(join(place, 'initdb')),
  );
}

function install() {
  if (isRoot) {
    spawnSync('apt-get', ['update'], { stdio: 'inherit' });
    spawnSync('apt-get', ['install', '-y', '--no-install-recommends', 'postgresql'], { stdio: 'inherit' });
  }
  const found = findPrograms();
  if (!found) throw new Error('PostgreSQL is not installed.');
  return found;
}

function freePort() {
  return new Promise<number>((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const address = server.address();
      server.close(() => resolve(typeof address === 'object' && address ? address.port : 0));
    });
  });
}
