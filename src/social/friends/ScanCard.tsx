/*
 * Passes each text that the camera reads through three checks: whether another code is being
 * redeemed, whether this one has just been seen, and whether it holds an invite code. What passes
 * goes to addFriendByCode, which shows the outcome itself. A row leads to the screen for typing
 * the code.
 */
import { mdiDialpad } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { CameraFrame } from '../../ui/camera/CameraFrame.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { onceInView, parseInviteCode } from './friendRules.ts';
import { addFriendByCode } from './friendService.ts';

/** Redeems a friend's QR code as soon as the camera has read it. */
export function ScanCard() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // React calls onceInView once, as the initial state, so one memory of seen codes lasts for the
  // life of the card. Calling it on each render would make a code still in view count as new
  // again.
  const [isNew] = useState(onceInView);
  // The raw scanned text, not the parsed code, because onCode compares it with the next raw text.
  // It is not cleared afterwards and matters just while isBusy.
  const [checking, setChecking] = useState<string>();
  const { isBusy, run } = useBusy();

  const onCode = (text: string) => {
    // Another code waits its turn; the one being checked is noted as still in view.
    if (isBusy && text !== checking) return;
    // isNew also records the reading, so the order matters. A different code that returned above
    // is not recorded and can still count as new later. The code being checked is recorded on each
    // reading: after a check of 5 seconds it would otherwise be past the 3000 ms limit and be
    // redeemed twice.
    if (!isNew(text, performance.now())) return;
    const code = parseInviteCode(text);
    // Coming after isNew, this alert appears once for a foreign code held in view, not at each
    // reading.
    if (!code) return void phone.dialogs.alert(t('friendQr.addFailedTitle'), t('app.social.foreignQr'));
    setChecking(text);
    void run(() => addFriendByCode(code));
  };

  return (
    <SectionCard title={t('profileDetail.friends.scanFriendQr')} hint={t('friendQr.scanHint')}>
      <CameraFrame
        scan={{ types: ['qr'], onCode, pauseMs: 0 }}
        hint={t(isBusy ? 'friendQr.checkingCode' : 'friendQr.overlayHint')}
        reason={t('friendQr.permissionHint')}
        missingText={t('friendQr.noCamera')}
      />
      <RowList>
        <ListRow
          picture={<Icon path={mdiDialpad} />}
          title={t('profileDetail.friends.enterManually')}
          onClick={() => navigation.navigate('ArkadasKodEkrani')}
        />
      </RowList>
    </SectionCard>
  );
}
