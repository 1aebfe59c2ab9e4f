import { useCallback, useEffect, useState } from 'react';
import { type CorporateAccessState, getCorporateAccessState } from './session.ts';

export const NO_ACCESS: CorporateAccessState = {
  isDemoUser: false,
  isCorporateMember: false,
  isAllowed: false,
  corporateId: null,
};

/**
 * Whether the employer screens open for the current user. `loading` is true until the first answer; `refresh` with
 * `silent` reads again without showing it.
 */
export function useKurumsalErisim() {
  const [access, setAccess] = useState(NO_ACCESS);
  const [loading, setLoading] = useState(true);

  const refresh = useCallback(async ({ silent = false } = {}) => {
    if (!silent) setLoading(true);
    const state = await getCorporateAccessState().catch((error) => {
      console.warn('Kurumsal erisim durumu okunamadi:', error);
      return NO_ACCESS;
    });
    setAccess((before) => (JSON.stringify(before) === JSON.stringify(state) ? before : state));
    if (!silent) setLoading(false);
    return state;
  }, []);

  useEffect(() => {
    void refresh();
  }, [refresh]);

  return { access, loading, refresh };
}
