/*
 * Two signals can settle a payment here, a callback link and the app becoming active again, and
 * both end in `finish`. They live while the screen is focused and share `isWaiting`.
 */
import { useFocusEffect } from '@react-navigation/core';
import { useCallback } from 'react';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { checkPayment, followCallback, type OpenPayment, type PaymentResult } from './donationService.ts';

/** Waits for the user's return from the payment page, by link or by hand, and replaces the screen with the result. */
export function usePaymentReturn({ odemeId, successMessage }: Partial<OpenPayment> = {}) {
  const navigation = useAppNavigation();
  useFocusEffect(
    useCallback(() => {
      if (!odemeId) return;
      const payment = { odemeId, successMessage };
      // Both checks can be running at once. The first result clears this, as does losing focus, so
      // a late answer can't replace another screen.
      let isWaiting = true;
      const finish = (result: PaymentResult | null) => {
        if (!result || !isWaiting) return;
        isWaiting = false;
        navigation.replace('OdemeSonuc', result);
      };
      const listeners = [
        phone.links.onLink(async (link) => finish(await followCallback(link, payment))),
        phone.appState.onChange(async (state) => {
          const result = state === 'active' ? await checkPayment(payment) : null;
          // Coming back without an outcome keeps the screen waiting, whereas a link's unconfirmed
          // result is shown.
          if (!result?.unconfirmed) finish(result);
        }),
      ];
      return () => {
        isWaiting = false;
        for (const listener of listeners) listener.remove();
      };
    }, [odemeId, successMessage, navigation]),
  );
}
