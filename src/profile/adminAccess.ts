import { request } from '../core/clients/request.ts';
import { i18n } from '../core/i18n/i18n.ts';
import { logErrors } from '../shared/async.ts';

export type AdminAnswers = Record<'userName' | 'email' | 'answer', string>;

/** Has the server compare the answers. Returns why they were refused, or null when they are right. */
export async function checkAdminAnswers(answers: AdminAnswers): Promise<string | null> {
  const reply = await logErrors(
    '[Admin] answers not checked:',
    request<{ success?: boolean; message?: string }>('/api/admin/access', { method: 'POST', body: answers }),
  );
  if (reply?.ok && reply.data?.success) return null;
  return reply?.data?.message || i18n.t('app.social.unreachable');
}
