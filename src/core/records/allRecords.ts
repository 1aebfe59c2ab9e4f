// Loading a record module declares its records, so a new one cannot be forgotten in a list.
import.meta.glob(['./*/*.ts', '!./*/*.test.ts', '!./*/testing.ts'], { eager: true });

export {};
