import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { leaveCompany } from './invitation.ts';

/** The way into a company, and for an employee the way out. */
export function EmployerCard({ isEmployee, onLeft }: { isEmployee: boolean; onLeft: () => Promise<void> }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { isBusy, run } = useBusy();

  const leave = async () => {
    const outcome = await leaveCompany();
    await onLeft();
    if (outcome) void phone.dialogs.alert(outcome.title, outcome.body);
  };
  const askToLeave = () =>
    phone.dialogs.alert(t('app.invite.leave'), t('app.invite.leaveQuestion'), [
      { text: t('common.cancel'), style: 'cancel' },
      { text: t('app.invite.leave'), style: 'destructive', onPress: () => void run(leave) },
    ]);

  return (
    <SectionCard title={t('membership.corporatePanel')}>
      <RaisedButton look="soft" tone="light" onClick={() => navigation.navigate('DavetKullan')}>
        {t('app.invite.haveCode')}
      </RaisedButton>
      {isEmployee && (
        <RaisedButton look="soft" tone="light" busy={isBusy} onClick={askToLeave}>
          {t('app.invite.leave')}
        </RaisedButton>
      )}
    </SectionCard>
  );
}
