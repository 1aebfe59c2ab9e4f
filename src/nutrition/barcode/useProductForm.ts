import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { emptyForm, measureOf, missingFields, type ProductField, type ProductForm, withAmount } from './productForm.ts';

export type ProductFormState = ReturnType<typeof useProductForm>;

/** The barcode screen's form. What was typed while a request is under way is not replaced by its reply. */
export function useProductForm() {
  const { t } = useTranslation();
  const blank = (code: string) => emptyForm(code, t('barcode.defaultAmount'));
  const [form, setForm] = useState(() => blank(''));
  const [missing, setMissing] = useState<ProductField[]>([]);
  const [isFetching, setFetching] = useState(false);
  /** What was typed since the latest request began. */
  const pending = useRef<Partial<ProductForm>>(undefined);

  function stopFetching() {
    pending.current = undefined;
    setFetching(false);
  }

  const measure = measureOf(form);
  const measureNote =
    measure.unit && t(`app.nutrition.barcode.in.${measure.unit}`, { amount: form.basis?.product.amount });

  return {
    form,
    blank,
    /** Stands under the amount. */
    amountNote: measure.isMissing ? { error: measureNote } : { hint: measureNote },
    isFetching,
    /** Ignores the reply of a request that is under way. */
    stopFetching,

    /** Shows `start` while a request is under way. Returns what shows its reply, false when that is no longer wanted. */
    startFetching(start: ProductForm): (filled: ProductForm) => boolean {
      const typed: Partial<ProductForm> = {};
      pending.current = typed;
      setForm(start);
      setMissing([]);
      setFetching(true);
      return (filled) => {
        if (pending.current !== typed) return false;
        stopFetching();
        setForm({ ...withAmount(filled, typed.amount ?? filled.amount), ...typed });
        return true;
      };
    },

    /** Marks those of the required fields that are not filled in. */
    isComplete(required: ProductField[]): boolean {
      const empty = missingFields(form, required);
      setMissing(empty);
      return empty.length === 0;
    },

    /** What a `TextField` needs to stand for this field. */
    field: (name: ProductField) => ({
      name,
      value: form[name],
      error: missing.includes(name) ? t('app.form.required') : undefined,
      onChange(text: string) {
        if (name === 'code') stopFetching(); // its reply would be another product's
        if (pending.current) pending.current[name] = text;
        setForm((before) => (name === 'amount' ? withAmount(before, text) : { ...before, [name]: text }));
        setMissing((before) => before.filter((other) => other !== name));
      },
    }),
  };
}
