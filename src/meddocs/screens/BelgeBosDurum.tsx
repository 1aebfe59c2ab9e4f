import { mdiFileDocumentOutline } from '@mdi/js';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './screens.module.css';

interface BelgeBosDurumProps {
  baslik: string;
  aciklama?: string;
  butonYazisi?: string;
  onPress?: () => void;
  /** A path of `@mdi/js`. */
  icon?: string;
}

export default function BelgeBosDurum(props: BelgeBosDurumProps) {
  const { baslik, aciklama, butonYazisi, onPress, icon = mdiFileDocumentOutline } = props;
  return (
    <SectionCard>
      <EmptyState
        picture={<Icon path={icon} size={32} />}
        text={
          <>
            <strong className={css.emptyTitle}>{baslik}</strong>
            {aciklama}
          </>
        }
        action={butonYazisi && onPress && <RaisedButton onClick={onPress}>{butonYazisi}</RaisedButton>}
      />
    </SectionCard>
  );
}
