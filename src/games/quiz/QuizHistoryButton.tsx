/*
 * Opens the quiz history from a soft button. The caller gives the label, so the wording can suit
 * the screen it stands on.
 */
import { mdiHistory } from '@mdi/js';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';

export function QuizHistoryButton({ label }: { label: string }) {
  const navigation = useAppNavigation();
  return (
    <RaisedButton
      look="soft"
      tone="light"
      icon={mdiHistory}
      onClick={() => navigation.navigate('SaglikliGidaQuizGecmisi')}
    >
      {label}
    </RaisedButton>
  );
}
