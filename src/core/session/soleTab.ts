import { phone } from '../../phone/index.ts';

/** Work that one tab does for all, such as recording a night. A tab that is closed gives it up by itself. */
export function soleTab(name: string) {
  let release: (() => void) | undefined;
  return {
    isHere: () => release !== undefined,
    isElsewhere: async () => !release && ((await phone.otherTabs?.isClaimed(name)) ?? false),
    /** Resolves with false while another tab is at it. */
    async begin(): Promise<boolean> {
      if (release) return true;
      const claimed = phone.otherTabs ? await phone.otherTabs.claim(name) : () => {};
      if (claimed) release = claimed;
      return release !== undefined;
    },
    end(): void {
      release?.();
      release = undefined;
    },
  };
}
