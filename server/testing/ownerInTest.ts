import type { Owner } from '../http/calls.ts';

/** For rows that a test stores without a request. */
export const ownerInTest = (id: string) => id as Owner;
