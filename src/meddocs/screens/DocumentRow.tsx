import { mdiFilePdfBox, mdiTrashCanOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import type { DocumentRecord } from '../../core/records/meddocs/documentTypes.ts';
import { StoredPicture } from '../../ui/camera/StoredPicture.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import css from './DocumentRow.module.css';

interface DocumentRowProps {
  record: DocumentRecord;
  /** Its type and the number of its medicines. */
  line: string;
  onOpen: () => void;
  onDelete?: () => void;
}

/** A row of a `RowList` that opens a document. Unlike a `ListRow`, it may have a second button beside it. */
export function DocumentRow({ record, line, onOpen, onDelete }: DocumentRowProps) {
  const { t } = useTranslation();
  return (
    <li className={css.row}>
      <button type="button" className={css.open} onClick={onOpen}>
        <span className={css.picture}>
          {record.onizlemeUri ? (
            <StoredPicture uri={record.onizlemeUri} alt="" shape="thumb" />
          ) : (
            <Icon path={mdiFilePdfBox} size={28} label={t('documentModule.detail.pdfLabel')} />
          )}
        </span>
        <span className={css.words}>
          <span className={css.name}>{record.dosyaAdi}</span>
          <span>{line}</span>
          <span>{formatDateTime(record.olusturmaTarihi)}</span>
        </span>
      </button>
      {onDelete && (
        <button type="button" className={css.remove} onClick={onDelete}>
          <Icon path={mdiTrashCanOutline} label={`${t('documentModule.common.deleteShort')}: ${record.dosyaAdi}`} />
        </button>
      )}
    </li>
  );
}
