import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { navigationRef } from '../navigation/routes.ts';
import { NO_ACCESS, useKurumsalErisim } from './useKurumsalErisim.ts';

const CorporateAccess = createContext({ access: NO_ACCESS, corporateLoading: true });

/** The current user's access, for the whole app. Only its consumers re-render when it changes. */
export const useCorporateAccess = () => useContext(CorporateAccess);

export function CorporateAccessProvider({ children }: { children: ReactNode }) {
  const { access, loading, refresh } = useKurumsalErisim();

  // Read again at each navigation: the user may have changed.
  useEffect(() => navigationRef.addListener('state', () => void refresh({ silent: true })), [refresh]);

  const value = useMemo(() => ({ access, corporateLoading: loading }), [access, loading]);
  return <CorporateAccess value={value}>{children}</CorporateAccess>;
}
