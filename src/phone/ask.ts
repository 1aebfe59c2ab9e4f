import type { DialogButton } from './contract.ts';
import { phone } from './index.ts';

interface Answer<T> extends Pick<DialogButton, 'text' | 'style'> {
  value?: T;
}

/** Resolves with the value of the button pressed; undefined where it has none, or the dialog was closed without one. */
export async function ask<T>(title: string, message: string, answers: Answer<T>[]): Promise<T | undefined> {
  let answer: T | undefined;
  const buttons = answers.map(({ value, ...button }) => ({
    ...button,
    onPress: () => {
      answer = value;
    },
  }));
  await phone.dialogs.alert(title, message, buttons);
  return answer;
}
