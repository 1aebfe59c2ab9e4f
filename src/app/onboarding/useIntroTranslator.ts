import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';

export type IntroTranslator = (key: string, options: { defaultValue: string; [value: string]: unknown }) => string;

/** One translate function for the whole first screen; a newly chosen language redraws all of it at once. */
export function useIntroTranslator(): IntroTranslator {
  const { i18n } = useTranslation();
  const language = i18n.resolvedLanguage || i18n.language || 'en';
  return useMemo(() => {
    const translate = i18n.getFixedT(language);
    return (key, options) => translate(key, options);
  }, [i18n, language]);
}
