/*
 * Offers two ways to add a friend. A typed code goes from FriendCodeForm to addFriendByCode, which
 * redeems it for the current user, tells the outcome in a dialog and resolves with whether a
 * friend was added. The row below the divider leads to the screen that has the scanner instead.
 * The component keeps no state of its own, since the result of a redemption reaches the user
 * through the service's dialog.
 */
import { mdiQrcodeScan } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import friendsPicture from '../../assets/images/profile-cards/friends.svg';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { FriendCodeForm } from '../../ui/friends/FriendCodeForm.tsx';
import { FriendsSee } from '../../ui/friends/FriendsSee.tsx';
import { NeedsAccount } from '../../ui/layout/AccountHint.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './ArkadasKodEkrani.module.css';
import { addFriendByCode } from './friendService.ts';

/** Adds a friend by a typed code. */
export default function ArkadasKodEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // Both ways sit inside NeedsAccount, because a redemption is made in the name of the current
  // user. The picture is decoration, so its alt text is empty and screen readers pass over it.
  return (
    <ScreenBody
      narrow
      eyebrow={t('profileDetail.friends.eyebrow')}
      title={t('profileScreen.addFriendByCode')}
      subtitle={t('profileDetail.friends.codeSubtitle')}
      aside={<img className={css.picture} src={`${friendsPicture}#icon`} alt="" />}
    >
      <NeedsAccount text={t('app.server.friendSignIn')}>
        <FriendsSee />
        <SectionCard>
          <FriendCodeForm autoFocus onRedeem={addFriendByCode} />
        </SectionCard>
        <p className={css.divider}>{t('profileDetail.friends.or')}</p>
        <SectionCard>
          <RowList>
            <ListRow
              picture={<Icon path={mdiQrcodeScan} />}
              title={t('profileDetail.friends.continueWithQr')}
              line={t('profileDetail.friends.qrSubtitle')}
              onClick={() => navigation.navigate('ArkadasQrEkrani')}
            />
          </RowList>
        </SectionCard>
      </NeedsAccount>
    </ScreenBody>
  );
}
