import type { Mail } from '../mail/mail.ts';

/** `appUrl` is where the app opens, when the operator has named it: that of a request could be anybody's. */
interface About {
  to: string;
  company: string;
  appUrl?: string;
}

const inApp = (appUrl?: string) => (appUrl ? `Velmora (${appUrl})` : 'Velmora');

/** Anybody can have it sent to anybody, so nothing that was typed stands in it. */
export const companyMail = ({ to, appUrl }: Omit<About, 'company'>): Mail => ({
  to,
  subject: 'Velmora kurumsal kaydınız',
  text: `Bir şirket için kurumsal kayıt alındı; yetkili olarak bu adres yazıldı.

Kurumsal paneli açmak için ${inApp(appUrl)} uygulamasına bu e-posta adresiyle giriş yapın. Hesabınız yoksa önce bu adresle kaydolun. Bir hesap yalnızca bir şirkete bağlı olabilir.
Kaydı siz istemediyseniz bu iletiyi silebilirsiniz.

A company was registered with this address as its manager. To open the company dashboard, sign in to ${inApp(appUrl)} with this address, or sign up with it first. If you did not ask for this, ignore this message.`,
});

export const invitationMail = ({ to, company, appUrl, code }: About & { code: string }): Mail => ({
  to,
  subject: 'Velmora davetiniz',
  text: `“${company}” sizi Velmora'ya davet ediyor. Davet kodunuz: ${code}

${inApp(appUrl)} uygulamasında “Davet Kodu” ekranını açın; kodu, adınızı ve bir şifre yazın. Kod 30 gün geçerlidir.
Daveti kabul ederseniz şirketin yetkilisi puanlarınızı ve günlük adım, su ve uyku değerlerinizi görür. Kabul etmek zorunda değilsiniz.

“${company}” invites you to Velmora. Your invitation code: ${code}
Open the invite code screen of ${inApp(appUrl)} within 30 days. If you accept, the company's manager sees your points and your daily steps, water and sleep. You are free to decline.`,
});
