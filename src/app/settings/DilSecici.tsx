/*
 * Lists the supported languages as tiles and hands the tapped code to `changeLanguage`. It keeps
 * no selection of its own: the marked tile follows from `i18n.language`.
 */
import { useTranslation } from 'react-i18next';
import { formatLanguage } from '../../core/i18n/format.ts';
import { changeLanguage, SUPPORTED_LANGUAGES } from '../../core/i18n/i18n.ts';
import { getLanguageFlagCode } from '../../core/i18n/languages.ts';
import { CountryFlag } from '../../ui/layout/CountryFlag.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { Tile, TileGrid } from '../../ui/layout/TileGrid.tsx';
import css from './DilSecici.module.css';

/** All interface languages; a tap switches the whole app. */
export default function DilSecici() {
  // The hook renders the screen again when the language changes, which moves the mark and
  // translates the title.
  const { t, i18n } = useTranslation();
  // Each native name carries its own `lang`, so a screen reader can pronounce it properly, and
  // `translate="no"` keeps page translation from altering names and codes.
  return (
    <ScreenBody title={t('app.language.title')} subtitle={t('app.language.subtitle')}>
      <TileGrid>
        {SUPPORTED_LANGUAGES.map(({ code, nativeLabel }) => (
          <Tile
            key={code}
            picture={
              <span className={css.code} translate="no">
                <CountryFlag code={getLanguageFlagCode(code)} />
                {code.toUpperCase()}
              </span>
            }
            label={
              <span lang={code} translate="no">
                {nativeLabel}
              </span>
            }
            line={formatLanguage(code, nativeLabel)}
            selected={code === i18n.language}
            onClick={() => changeLanguage(code)}
          />
        ))}
      </TileGrid>
    </ScreenBody>
  );
}
