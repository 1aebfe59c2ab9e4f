import { mdiImageOffOutline } from '@mdi/js';
import { clsx } from 'clsx';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { Icon } from '../layout/Icon.tsx';
import css from './StoredPicture.module.css';

interface StoredPictureProps {
  /** An address in `phone.files`. */
  uri: string;
  alt: string;
  /** As the shapes of `CameraFrame`; a tall one shows the whole picture, the others crop. "thumb" fits a `ListRow`. */
  shape?: 'square' | 'wide' | 'tall' | 'thumb';
  /** Never crops, whatever the shape. */
  whole?: boolean;
}

/** The picture of a stored file. Its place is reserved while it loads; a file that is gone shows a sign. */
export function StoredPicture({ uri, alt, shape = 'square', whole = false }: StoredPictureProps) {
  const { t } = useTranslation();
  const [loaded, setLoaded] = useState<{ uri: string; url: string | null }>();

  useEffect(() => {
    let isActive = true;
    let url: string | null = null;
    const show = (file?: Blob) => {
      if (!isActive) return;
      url = file ? URL.createObjectURL(file) : null;
      setLoaded({ uri, url });
    };
    phone.files.read(uri).then(show, () => show());
    return () => {
      isActive = false;
      if (url) URL.revokeObjectURL(url);
    };
  }, [uri]);

  const url = loaded?.uri === uri ? loaded.url : undefined;
  return (
    <span className={clsx(css.picture, css[shape], whole && css.whole)}>
      {url && <img src={url} alt={alt} loading="lazy" decoding="async" onError={() => setLoaded({ uri, url: null })} />}
      {url === null && <Icon path={mdiImageOffOutline} label={t('app.phone.fileGone')} />}
    </span>
  );
}
