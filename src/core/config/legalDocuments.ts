import { phone } from '../../phone/index.ts';
import { i18n } from '../i18n/i18n.ts';
import { API_URL, APP_CONFIG } from './config.ts';

export interface LegalDocument {
  key: 'privacy' | 'terms' | 'preliminary' | 'distance' | 'refund' | 'payment';
  /** In the interface language; the document itself is Turkish or English. */
  title: string;
  url: string;
}

const page = (key: LegalDocument['key'], path: string): LegalDocument => ({
  key,
  get title() {
    return i18n.t(`app.legal.${key}`);
  },
  // The server shows its own page or leads to the operator's site.
  get url() {
    return `${API_URL}${path}?lang=${i18n.language}`;
  },
});

export const LEGAL_DOCUMENTS: readonly LegalDocument[] = [
  page('privacy', '/drelma/gizlilik-kvkk.html'),
  page('terms', '/drelma/kullanim-kosullari.html'),
  page('preliminary', '/on-bilgilendirme-formu.php'),
  page('distance', '/drelma/mesafeli-satis-sozlesmesi.html'),
  page('refund', '/drelma/teslimat-iptal-iade.html'),
  page('payment', '/drelma/guvenli-odeme.html'),
];

const fromConfig = (name: string) => APP_CONFIG.company[name] ?? '';

/** Who offers the app. The operator fills this in; what is left open is empty. */
export const COMPANY_INFO = {
  get tradeName() {
    return fromConfig('tradeName');
  },
  get address() {
    return fromConfig('address');
  },
  get taxOffice() {
    return fromConfig('taxOffice');
  },
  get taxNumber() {
    return fromConfig('taxNumber');
  },
  /** In the Turkish central trade register. */
  get mersisNumber() {
    return fromConfig('mersisNumber');
  },
  /** Registered electronic mail. */
  get kep() {
    return fromConfig('kep');
  },
  get email() {
    return fromConfig('email');
  },
  get phone() {
    return fromConfig('phone');
  },
};

/** Opens an address outside the app. Handles its own failure. */
export async function openExternalUrl(url: string): Promise<void> {
  try {
    if (!(await phone.links.canOpen(url))) throw new Error('no app for this address');
    await phone.links.open(url);
  } catch (error) {
    console.warn('[Links] not opened:', error);
    void phone.dialogs.alert(i18n.t('app.legal.notOpenedTitle'), i18n.t('app.legal.notOpenedBody'));
  }
}
