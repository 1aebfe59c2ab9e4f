export interface PasswordForm {
  current: string;
  changed: string;
  repeated: string;
}

type Reason = 'passwordMissing' | 'passwordShort' | 'passwordMismatch';

/** What keeps a password from being changed: the name of its texts, and the fields to mend. */
export function checkPasswordChange(form: PasswordForm): { reason: Reason; fields: (keyof PasswordForm)[] } | null {
  const fields = (['current', 'changed'] as const).filter((name) => form[name].trim() === '');
  if (fields.length > 0) return { reason: 'passwordMissing', fields };
  if (form.changed.trim().length < 6) return { reason: 'passwordShort', fields: ['changed'] };
  if (form.changed !== form.repeated) return { reason: 'passwordMismatch', fields: ['repeated'] };
  return null;
}
