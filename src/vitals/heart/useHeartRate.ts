/*
 * Joins the stored readings, the answer of the health sources and the request for access into what
 * the heart screen draws. `loadHeartRate` serves as the refresh: its answer arrives as `sources`,
 * while the readings it saves are read back from the store as `data`.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { getLocalHeartRates, HEART_RATES } from '../../core/records/body/heartRates.ts';
import { phone } from '../../phone/index.ts';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { describeHeart, loadHeartRate, prepareHeartConnection } from './heartService.ts';

export function useHeartRate() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => getLocalHeartRates(id),
    refresh: ({ id }) => loadHeartRate(id),
    watch: [HEART_RATES],
  });
  const { data, remote: sources } = status;
  // The clock is read only when `data` or `sources` changes; other renders keep the same object.
  const heart = useMemo(() => data && describeHeart(data, sources, Date.now()), [data, sources]);
  const preparing = useBusy();

  const prepare = async () => {
    const outcome = await prepareHeartConnection();
    // The one outcome that skips the reload; after a grant or a refusal the sources are asked
    // again.
    if (outcome === 'updateRequired') return phone.toasts.show(t('heartWatch.healthConnectUpdateRequired'), 'long');
    if (outcome === 'settingsNotOpened') {
      // Not awaited, so the reload below does not wait for the dialog to be closed.
      void phone.dialogs.alert(t('heartWatch.errorTitle'), t('heartWatch.healthConnectSettingsOpenError'));
    }
    if (outcome === 'deviceRefused') {
      const cancel = { text: t('common.cancel'), style: 'cancel' as const };
      void phone.dialogs.alert(t('heartWatch.permissionDialogTitle'), t('heartWatch.permissionDialogBody'), [cancel]);
    }
    await status.reload();
  };

  return { status, heart, sources, isPreparing: preparing.isBusy, prepare: () => preparing.run(prepare) };
}
