import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react';
import { phone } from '../../phone/index.ts';
import { navigationRef } from '../navigation/routes.ts';
import { NO_ACCESS, useKurumsalErisim } from './useKurumsalErisim.ts';

const CorporateAccess = createContext({ access: NO_ACCESS, corporateLoading: true });

/** The current user's access, for the whole app. Only its consumers re-render when it changes. */
export const useCorporateAccess = () => useContext(CorporateAccess);

export function CorporateAccessProvider({ children }: { children: ReactNode }) {
  const { access, loading, refresh } = useKurumsalErisim();

  // Read again at each navigation, since the user may have changed, and when the account has joined or left a company.
  useEffect(() => {
    const reread = () => void refresh({ silent: true });
    const changes = phone.events.on('ve_store_change', (keys) => keys.includes('user-info') && reread());
    const stopListening = navigationRef.addListener('state', reread);
    return () => {
      changes.remove();
      stopListening();
    };
  }, [refresh]);

  const value = useMemo(() => ({ access, corporateLoading: loading }), [access, loading]);
  return <CorporateAccess value={value}>{children}</CorporateAccess>;
}
