import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const folder = join(import.meta.dirname, 'migrations');

// The first run records a new migration. One that other databases may have run is never edited: write another one.
test.each(readdirSync(folder))('%s is as it was handed over', (name) => {
  expect(
    createHash('sha256')
      .update(readFileSync(join(folder, name)))
      .digest('hex'),
  ).toMatchSnapshot();
});
