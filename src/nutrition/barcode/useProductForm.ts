import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import {
  emptyForm,
  isAskedAgain,
  isFigure,
  knownAmount,
  type Problem,
  type ProductField,
  type ProductForm,
  problemsOf,
  withField,
} from './productForm.ts';

export type ProductFormState = ReturnType<typeof useProductForm>;

/**
 * The barcode screen's form. What was typed while a request is under way is not replaced by its reply. An administrator
 * corrects what is known, so nothing stands for what was not typed: neither 0 nor a serving.
 */
export function useProductForm(isAdmin: boolean) {
  const { t } = useTranslation();
  const defaultAmount = isAdmin ? '' : t('barcode.defaultAmount');
  const blank = (code: string) => emptyForm(code, defaultAmount);
  const [form, setForm] = useState(() => blank(''));
  const [problems, setProblems] = useState<ReturnType<typeof problemsOf>>({});
  const [isFetching, setFetching] = useState(false);
  /** What was typed since the latest request began. */
  const pending = useRef<Partial<Record<ProductField, string>>>(undefined);

  function stopFetching() {
    pending.current = undefined;
    setFetching(false);
  }

  const known = knownAmount(form);
  const problemOf = (name: ProductField) => problems[name] ?? (isAskedAgain(form, name) ? 'required' : undefined);

  return {
    form,
    blank,
    defaultAmount,
    /** Stands under the amount. */
    amountError: known && t('app.nutrition.barcode.knownFor', { amount: known }),
    isFetching,
    /** Ignores the reply of a request that is under way. */
    stopFetching,

    /** Shows `start` while a request is under way. Returns what shows its reply, false when that is no longer wanted. */
    startFetching(start: ProductForm): (filled: ProductForm) => boolean {
      const typed: Partial<Record<ProductField, string>> = {};
      pending.current = typed;
      setForm(start);
      setProblems({});
      setFetching(true);
      return (filled) => {
        if (pending.current !== typed) return false;
        stopFetching();
        const fields = Object.entries(typed) as [ProductField, string][];
        setForm(fields.reduce((shown, [name, text]) => withField(shown, name, text), filled));
        return true;
      };
    },

    /** Marks the fields that keep the food from being saved, and returns the first. */
    findProblem(required: ProductField[]): [field: string, Problem] | undefined {
      const found = problemsOf(form, required);
      setProblems(found);
      return Object.entries(found)[0];
    },

    /** What a `TextField` needs to stand for this field. */
    field: (name: ProductField) => ({
      name,
      value: form[name],
      error: problemOf(name) && t(`app.form.${problemOf(name)}`),
      onChange(text: string) {
        if (name === 'code') stopFetching(); // its reply would be another product's
        // A figure is that of the amount beside it, so the reply replaces neither.
        if (pending.current && isFigure(name)) pending.current.amount ??= form.amount;
        if (pending.current) pending.current[name] = text;
        setForm((before) => withField(before, name, text));
        setProblems((before) => ({ ...before, [name]: undefined }));
      },
    }),
  };
}
