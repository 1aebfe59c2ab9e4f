import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import {
  DEMO_LOCAL_STORAGE_USER_ID,
  getUserToken,
  isSignedOutByServer,
  writeSessionKeys,
} from '../../core/session/session.ts';
import type { CountryOption } from '../../shared/countries.ts';
import type { AvatarOption } from './avatars.ts';
import { keepPassword } from './confirmation.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

export interface NewMember {
  name: string;
  email: string;
  password: string;
  country: CountryOption;
  avatar: AvatarOption;
}

const t = i18n.t;

/** Asks the backend for an account, and keeps on the phone what the person has chosen for it. */
export async function register({ country, avatar, ...person }: NewMember): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice(t('register.connection.title'), t('app.account.noServer'));
  try {
    const { ok, status, data } = await post('/register', {
      ...person,
      country: country.name,
      avatar: avatar.id,
      avatarEmoji: avatar.emoji,
    });
    if (!data) return notice(t('register.dataError.title'), t('register.dataError.body'));
    const message = textOf(data.message);
    if (!ok) {
      const said = [message, textOf(data.mailMessage)].filter(Boolean).join('\n\n');
      return notice(t('register.errors.title'), said || t('register.serverError.body', { status }));
    }
    if (data.success === false) return notice(t('register.errors.title'), message ?? t('register.errors.failed'));
    keepPassword(person.email, person.password);
    await keepChoices({ ...person, country, avatar });
    return done(t('register.success.title'), t('app.account.registered'));
  } catch (error) {
    console.warn('Kayit hatasi:', error);
    return notice(t('register.connection.title'), t('register.connection.body'));
  }
}

async function keepChoices({ name, email, country, avatar }: NewMember): Promise<void> {
  // Somebody may register a friend, or beside another person's demo: who uses this phone stays who they are. The sign-in
  // takes all of it from the account.
  if ((await getUserToken()) !== null || (await isSignedOutByServer())) return;
  const { markOfEntries } = await import('../../core/session/accountChange.ts');
  if (await markOfEntries(DEMO_LOCAL_STORAGE_USER_ID)) return;
  await writeSessionKeys([
    ['userName', name],
    ['userEmail', email],
    ['userCountry', country.name],
    ['userAvatar', avatar.id],
    ['userAvatarEmoji', avatar.emoji],
  ]);
}
