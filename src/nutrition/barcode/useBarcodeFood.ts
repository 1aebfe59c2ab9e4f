import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { saveFoodRecord } from '../../core/records/nutrition/foods.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { phone } from '../../phone/index.ts';
import { isAccountId } from '../../shared/demoUser.ts';
import { PRODUCT_CODE } from '../../shared/foodCodes.ts';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { barkodIcinAiTaslakOlustur } from '../estimate/foodVision.ts';
import { findProduct } from './lookup.ts';
import {
  emptyForm,
  formOfDraft,
  formOfProduct,
  missingFields,
  type ProductField,
  type ProductForm,
  toDraftRequest,
  toFoodRecord,
  toPrediction,
  withAmount,
} from './productForm.ts';
import { normalizeBarcode } from './products.ts';

/** The barcode screen's form and actions. A member's code is looked up; an administrator's is drafted by the model. */
export function useBarcodeFood(isAdmin: boolean) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const blank = (code: string) => emptyForm(code, t('barcode.defaultAmount'));
  const [form, setForm] = useState(() => blank(''));
  const [missing, setMissing] = useState<ProductField[]>([]);
  const [isFetching, setFetching] = useState(false);
  const saving = useBusy();
  /** The request under way, with what was typed since it began: its reply does not replace that. */
  const pending = useRef<Partial<ProductForm>>(undefined);

  const tell = (title: string, body: string, values = {}) => void phone.dialogs.alert(t(title), t(body, values));

  function requireCode(typed: string): string {
    const code = normalizeBarcode(typed);
    if (!code) tell('barcode.requiredTitle', 'barcode.requiredBody');
    return code;
  }

  function stopFetching() {
    pending.current = undefined;
    setFetching(false);
  }

  /** Shows `start`, then the form that `fetch` gives. Only the latest request counts. */
  async function fill(start: ProductForm, fetch: () => Promise<[filled: ProductForm, then: () => void]>) {
    const typed = {};
    pending.current = typed;
    setForm(start);
    setMissing([]);
    setFetching(true);
    const [filled, then] = await fetch();
    if (pending.current !== typed) return;
    stopFetching();
    setForm({ ...filled, ...typed });
    if (navigation.isFocused()) then();
  }

  function openBarcodePhotoAssistFlow(typed: string) {
    const barcode = requireCode(typed);
    const sourceNote = t('barcode.photoAssistSourceNote');
    if (barcode) navigation.navigate('YemekFotoEkrani', { barcodeContext: { barcode, sourceNote }, sourceNote });
  }

  const fillFromRecord = (code: string) =>
    fill(blank(code), async () => {
      let note = t('barcode.notFoundPhotoAssistBody');
      try {
        const product = await findProduct(code);
        const found = () => tell('barcode.foundTitle', 'barcode.foundBody', { name: product?.name });
        if (product) return [formOfProduct(code, product), found];
      } catch (error) {
        console.warn('Barcode lookup failed', error);
        note = t('barcode.lookupFailedPhotoAssistBody');
      }
      const barcodeContext = { barcode: code, sourceNote: t('barcode.photoAssistSourceNote') };
      // The next screen says why it opens: this one's note is covered by then.
      return [
        { ...blank(code), note },
        () => navigation.navigate('YemekFotoEkrani', { barcodeContext, sourceNote: note }),
      ];
    });

  const fillWithAiDraft = (known: ProductForm) =>
    fill(known, async () => {
      try {
        const draft = await barkodIcinAiTaslakOlustur(toDraftRequest(known));
        const ready = () => tell('barcode.aiDraftAction', 'barcode.aiDraftReady');
        return [formOfDraft(known.code, draft, t('barcode.aiDraftReady')), ready];
      } catch (error) {
        console.warn('Barcode AI draft failed', error);
        const told = new Set([t('barcode.aiDraftFailed'), (error as Error).message]);
        return [known, () => void phone.dialogs.alert(t('common.error'), [...told].join(' '))];
      }
    });

  function isComplete(required: ProductField[], title: string, body: string): boolean {
    const empty = missingFields(form, required);
    setMissing(empty);
    if (empty.length > 0) tell(title, body);
    return empty.length === 0;
  }

  /** Runs `then` once the phone has the record, and tells it whether others will get it too. */
  const save = (then: (isShared: boolean) => void) =>
    saving.run(async () => {
      stopFetching();
      try {
        const { id: userId } = await getCurrentUser();
        const record = toFoodRecord(form, { source: isAdmin ? 'admin' : 'member', userId }, t('barcode.defaultAmount'));
        await saveFoodRecord(record);
        then(isAccountId(userId) && PRODUCT_CODE.test(record.barcode));
      } catch (error) {
        console.warn('[Barcode] food not saved:', error);
        tell('common.error', 'hungry.alertSaveError');
      }
    });

  return {
    note: form.note,
    isFetching,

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

    onCodeScanned(value: string) {
      const code = normalizeBarcode(value);
      // The package is still before the camera; reading it again would wipe the user's corrections.
      if (code === form.code) return;
      void (isAdmin ? fillWithAiDraft(blank(code)) : fillFromRecord(code));
    },

    fetchTyped() {
      const code = requireCode(form.code);
      if (code) void (isAdmin ? fillWithAiDraft({ ...form, code }) : fillFromRecord(code));
    },

    continueWithPhoto: () => openBarcodePhotoAssistFlow(form.code),

    saveEntry() {
      if (!isComplete(['code', 'name', 'calories'], 'barcode.missingTitle', 'barcode.missingBody')) return;
      void save((isShared) => {
        const shared = isAdmin ? 'barcode.savedAdmin' : 'barcode.savedMember';
        tell('barcode.savedTitle', isShared ? shared : 'app.nutrition.barcode.savedOnPhone');
        if (isAdmin && navigation.canGoBack()) navigation.goBack();
      });
    },

    openDecisionFlow() {
      const missingText = form.name.trim() ? 'missing' : 'decisionMissing';
      if (!isComplete(['name', 'calories'], `barcode.${missingText}Title`, `barcode.${missingText}Body`)) return;
      const prefillPrediction = toPrediction(form, t('barcode.productFoundNote'));
      const key = normalizeBarcode(form.code);
      void save(() => navigation.navigate('KaloriTahmin', { key, sourceType: 'barcode', prefillPrediction }));
    },
  };
}
