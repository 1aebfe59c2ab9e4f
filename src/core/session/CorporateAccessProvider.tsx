import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { navigationRef } from '../navigation/routes.ts';
import { NO_ACCESS, useKurumsalErisim } from './useKurumsalErisim.ts';

const CorporateAccess = createContext({ access: NO_ACCESS, corporateLoading: true });

/** The access of whoever is signed in, for the whole app. Only what asks for it is drawn again when it changes. */
export const useCorporateAccess = () => useContext(CorporateAccess);

export function CorporateAccessProvider({ children }: { children: ReactNode }) {
  const { access, loading, refresh } = useKurumsalErisim();

  // Whoever is signed in when a route opens decides whether the employer screens open.
  useEffect(() => navigationRef.addListener('state', () => void refresh({ silent: true })), [refresh]);

  const value = useMemo(() => ({ access, corporateLoading: loading }), [access, loading]);
  return <CorporateAccess value={value}>{children}</CorporateAccess>;
}
