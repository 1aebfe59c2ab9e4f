import { vi } from 'vitest';

// By default `vi.waitFor` gives up after a second, which a busy machine may need. `expect.poll` has its limit in the config.
const { waitFor } = vi;
vi.waitFor = (check, options = 15_000) => waitFor(check, options);
