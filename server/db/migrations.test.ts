import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const folder = join(import.meta.dirname, 'migrations');

// The first run records a new migration.
test.each(readdirSync(folder))('%s is as it was handed over', (name) => {
  const hash = createHash('sha256')
    .update(readFileSync(join(folder, name)))
    .digest('hex');
  expect(hash, 'other databases may have run it: leave it as it was, and write a new migration').toMatchSnapshot();
});
