/*
 * Builds six legal pages in Turkish, each closing with a short English section, from the settings
 * of the server. LEGAL_PAGES leads from an address to a title and a function, which takes the
 * settings and returns the finished Html; nothing is remembered between calls. The page functions
 * share the blocks for company, contact and donations, so a fact is worded once for each language.
 * Where a setting is missing, told leaves a mark with its name. Settings are escaped when they
 * enter a template, while finished Html goes in unchanged.
 */
import type { Settings } from '../settings.ts';
import { type Html, html } from './html.ts';

/** What only the operator can say. Until then the page names the setting that is missing. */
const told = (value: string | undefined, setting: string) => value ?? html`<mark>${setting}</mark>`;

/**
 * Part of all six pages, so one missing company fact marks every page. Each fact is told
 * separately: with a tax number but no tax office, the line shows the marked COMPANY_TAX_OFFICE
 * followed by the number. Inside, the name company means the settings and hides this function. It
 * may use contact, which is declared further down, because it runs only when a page is built,
 * after the whole module has loaded.
 */
const company = ({ company, supportEmail }: Settings) => html`
<h2>Hizmeti sunan</h2>
<p>${told(company.tradeName, 'COMPANY_NAME')}<br>
${told(company.address, 'COMPANY_ADDRESS')}<br>
Vergi dairesi ve numarası: ${told(company.taxOffice, 'COMPANY_TAX_OFFICE')}, ${told(company.taxNumber, 'COMPANY_TAX_NUMBER')}<br>
MERSİS: ${told(company.mersisNumber, 'COMPANY_MERSIS_NUMBER')}<br>
KEP: ${told(company.kep, 'COMPANY_KEP')}<br>
E-posta: ${contact({ company, supportEmail })}<br>
Telefon: ${told(company.phone, 'COMPANY_PHONE')}</p>`;

/**
 * The company's own address comes first, then the support address; the mark appears only when both
 * are missing. Asking for just these two fields lets company pass on what it has already unpacked,
 * while the pages pass their whole settings.
 */
const contact = ({ company, supportEmail }: Pick<Settings, 'company' | 'supportEmail'>) =>
  told(company.email ?? supportEmail, 'COMPANY_EMAIL');

/** Who else gets something, as far as this server uses them. */
function outsideServices(settings: Settings) {
  // An optional service stands behind its setting: when that is unset, && yields the empty setting
  // instead of the sentence, and the filter below removes it. With only directionsUrl and
  // paymentKey set, four items remain: routes, donations, barcodes and notifications. The last two
  // have no condition, so the list is never empty. The order here is the order on the page.
  const services = [
    settings.aiUrl && 'Öğün fotoğrafı tahmini: çektiğiniz fotoğraf. Sunucu fotoğrafı yanıttan sonra siler.',
    settings.directionsUrl && 'Yürüyüş rotası: rotanın başlangıç ve bitiş noktası, adınız olmadan.',
    settings.translationUrl && 'Arayüz çevirisi: uygulamanın kendi metinleri, sizinle ilgili hiçbir şey.',
    settings.googleClientId &&
      'Google ile giriş: yalnızca bu yolu seçerseniz; Google bize adınızı ve e-posta adresinizi bildirir.',
    settings.paymentKey && 'Bağış: ödeme kuruluşu; kart bilgilerinizi yalnızca o görür.',
    'Barkod sorgusu: Open Food Facts ve UPCitemdb; yalnızca barkod numarası, adınız olmadan.',
    'Bildirimler: tarayıcınızın bildirim hizmeti; iletiler şifrelidir, içeriğini okuyamaz.',
  ];
  // The filter has already removed undefined, but the type of the elements does not show it, so ??
  // '' is there for the type checker alone. The result holds list items without a list around
  // them; the page supplies the ul.
  return services
    .filter((service) => service !== undefined && service !== '')
    .map((service) => html`<li>${service ?? ''}</li>`);
}

/**
 * Much of this text states what other code does: which records are stored, what friends, company
 * managers and administrators see, and that averages of fewer than five people are not shown.
 * Whoever changes such behaviour has to change the sentence too, and often also the English
 * summary at the end, which repeats the main points. The data location and the contact stand in
 * both languages, so one missing setting leaves two marks.
 */
const privacy = (settings: Settings) => html`
<p>Velmora'yı hesap açmadan denerseniz kayıtlarınız yalnızca telefonunuzda kalır. Hesap açarsanız kayıtlarınız telefonunuzda ve bu hizmetin sunucusunda tutulur.</p>

<h2>Neleri saklıyoruz</h2>
<ul>
<li>Hesap: adınız, e-posta adresiniz, ülkeniz, avatarınız. Şifrenizin kendisini değil, geri çevrilemeyen bir özetini saklarız.</li>
<li>Sağlık kayıtlarınız: öğünler, su ve içecekler, yürüyüşler, adım, uyku, nabız, boy ve kilo, kalori hedefi, ruh hali. Uyku sırasında ses kaydı saklanmaz; yalnızca gürültü düzeyleri ve horlama süreleri saklanır.</li>
<li>Puanlar, oyun ve test sonuçları, arkadaşlıklar, meydan okumalar, paylaştığınız hikâyeler, beğeniler ve yorumlar.</li>
<li>Acil durum kişileriniz (ad, telefon, e-posta) ve düşme bildirimleri. Bu kişilere haber vermeniz gerekir; onları sunucu değil, telefonunuz arar.</li>
<li>Bildirim alan cihazlarınızın adresi ve adı.</li>
</ul>
<p>Reklam göstermeyiz, verilerinizi satmayız ve kullanımınızı izleyen araçlar kullanmayız.</p>

<h2>Nerede</h2>
<p>Sunucunun bulunduğu yer: ${told(settings.dataLocation, 'DATA_LOCATION')}.</p>

<h2>Kim görür</h2>
<ul>
<li>Arkadaş olarak eklediğiniz kişiler: adınız, e-posta adresiniz, avatarınız, ülkeniz, puan sıralamanız, son yedi günün adım, su, kalori ve uyku değerleri, günün kalori hedefi ve akıştaki paylaşımlarınız.</li>
<li>Bir şirketin davetini kabul ettiyseniz şirketin yöneticisi: adınız, e-posta adresiniz, ülkeniz, bölümünüz, puanlarınız ve günün adım, su ve uyku değerleri.</li>
<li>Hizmetin yöneticileri: hesap bilgileriniz, puanınız, yaşınız ve uygulamaya verdiğiniz değerlendirme.</li>
<li>Kilonuzu, nabzınızı, ruh halinizi, uyku ayrıntılarınızı, yürüyüş rotalarınızı ve acil durum kişilerinizi uygulamada sizden başka kimse göremez. Ülke tablosunda yalnızca ortalamalar yer alır; beşten az kişinin verisi gösterilmez.</li>
</ul>
<p>Şu dış hizmetler, siz ilgili özelliği kullandığınızda veri alır:</p>
<ul>${outsideServices(settings)}</ul>

<h2>Ne kadar süre, nasıl silinir</h2>
<p>Kayıtlarınız hesabınız durdukça saklanır. <a href="/account-deletion">Hesabımı sil</a> sayfasından hesabınızı ve sunucudaki kayıtlarınızı hemen silebilirsiniz. Ürün kataloğuna eklediğiniz besin değerleri, adınız olmadan kalır. Telefondaki kayıtlar, uygulamanın verilerini telefondan sildiğinizde gider.</p>

<h2>Haklarınız</h2>
<p>6698 sayılı Kişisel Verilerin Korunması Kanunu'nun 11. maddesine göre verilerinizi öğrenmek, düzelttirmek, sildirmek ve işlenmesine itiraz etmek için yazabilirsiniz: ${contact(settings)}. Yanıttan memnun kalmazsanız Kişisel Verileri Koruma Kurulu'na başvurabilirsiniz.</p>
${company(settings)}

<section lang="en">
<h2>Privacy, in short</h2>
<p>Without an account your records stay on your phone. With one, they are also kept on this service's server (${told(settings.dataLocation, 'DATA_LOCATION')}): your account, your health records, points, friendships, posts and emergency contacts. Friends see your name, e-mail address, ranking, the last seven days of steps, water, calories and sleep, and your posts; the manager of a company whose invitation you accepted sees your points and the day's steps, water and sleep. Nobody else sees your weight, heart rate, mood, routes or emergency contacts in the app. No advertising, no selling of data, no tracking. <a href="/account-deletion">Delete your account</a> and its records at any time, or write to ${contact(settings)}.</p>
</section>`;

/**
 * Only the company block depends on the settings here; the rest is fixed. The link to the privacy
 * page has to match its key in LEGAL_PAGES. The address for deleting an account is not among those
 * keys.
 */
const terms = (settings: Settings) => html`
<p>Velmora'yı kullanarak aşağıdakileri kabul edersiniz.</p>
<ul>
<li><strong>Tıbbi cihaz değildir.</strong> Adım, nabız, uyku, kalori ve düşme algılama değerleri yaklaşıktır; teşhis veya tedavi için kullanılamaz. Sağlığınızla ilgili kararları hekiminizle verin.</li>
<li><strong>Acil durumda 112'yi arayın.</strong> Düşme algılama ve acil durum araması telefonunuza, izinlerine ve şebekeye bağlıdır; her zaman çalışacağına güvenmeyin.</li>
<li>Hesabınız size aittir. Doğru bir e-posta adresi kullanın ve şifrenizi kimseyle paylaşmayın.</li>
<li>Başkalarını rahatsız eden, yanıltan veya yasalara aykırı paylaşımlar yapmayın. Yönetici böyle hesapları askıya alabilir veya kapatabilir.</li>
<li>Acil durum kişisi olarak yazdığınız kişilerden önceden izin alın.</li>
<li>Uygulama ücretsizdir. Hizmet zaman zaman kesilebilir; kayıtlarınız o sırada telefonunuzda tutulur ve sonra gönderilir.</li>
<li>Hesabınızı dilediğiniz zaman <a href="/account-deletion">silebilirsiniz</a>.</li>
</ul>
<p>Kişisel verileriniz için <a href="/drelma/gizlilik-kvkk.html">Gizlilik ve KVKK</a> sayfasına bakın.</p>
${company(settings)}

<section lang="en">
<h2>Terms of use, in short</h2>
<p>Velmora is no medical device; its figures are approximate. In an emergency call 112 yourself: fall detection depends on your phone, its permissions and the network. Keep your password to yourself, treat others with respect, and ask the people whom you enter as emergency contacts. The app is free, and you can delete your account at any time.</p>
</section>`;

/**
 * A plain string, so it is escaped where it is inserted, and a tag written in here would appear as
 * text. Three pages open with it: preliminary, distance and refund.
 */
const nothingSold = 'Velmora ücretsizdir ve uygulama içinde ürün, abonelik veya ücretli hizmet satılmaz.';
/**
 * Says the same for the summaries of those three pages; the two have to change together.
 */
const nothingSoldEnglish = 'Velmora is free and sells no products, subscriptions or paid services.';

/** What holds of donations, the only payments there are. */
const donations = (settings: Settings) =>
  settings.paymentKey
    ? html`<p>Uygulamadan yapılabilen tek ödeme, seçtiğiniz bir yardım kuruluşu için gönüllü bağıştır. Tutarı ve kuruluşu ödemeden önce görürsünüz.</p>
<p>Bağışların kuruluşlara aktarılması ve iadesi: ${told(settings.donationTerms, 'DONATION_TERMS')}</p>`
    : html`<p>Bağış özelliği bu sunucuda kapalıdır; uygulama üzerinden hiçbir ödeme alınmaz.</p>`;

/**
 * Depends on the same paymentKey as donations, so both languages of a page agree. It has no
 * paragraph of its own because its callers set it inside one, and payment continues the paragraph
 * after it. One branch is Html, since told may add a mark; the other is plain text. With a
 * paymentKey but no donationTerms a page shows two marks, one in each language; without a
 * paymentKey the terms are not asked for.
 */
const donationsEnglish = (settings: Settings) =>
  settings.paymentKey
    ? html`The only payment is a voluntary donation to a charity of your choice. Transfer and refunds: ${told(settings.donationTerms, 'DONATION_TERMS')}`
    : 'Donations are switched off on this server, so it takes no payments at all.';

/**
 * Names the contact twice, for complaints and in the company block. Both come from the same
 * function and cannot differ.
 */
const preliminary = (settings: Settings) => html`
<p>${nothingSold}</p>
${donations(settings)}
<p>Sorularınız ve şikâyetleriniz için: ${contact(settings)}.</p>
${company(settings)}
<section lang="en">
<h2>Preliminary information, in short</h2>
<p>${nothingSoldEnglish} ${donationsEnglish(settings)}</p>
</section>`;

/**
 * The conclusion that there is no contract rests on nothingSold just before it, in both languages.
 * The donations block stays outside that paragraph because it brings its own.
 */
const distance = (settings: Settings) => html`
<p>${nothingSold} Bu nedenle sizinle bir mesafeli satış sözleşmesi kurulmaz.</p>
${donations(settings)}
${company(settings)}
<section lang="en">
<h2>Distance sales contract, in short</h2>
<p>${nothingSoldEnglish} So there is no sales contract with you. ${donationsEnglish(settings)}</p>
</section>`;

const refund = (settings: Settings) => html`
<p>${nothingSold} Teslim edilecek, iptal veya iade edilecek bir ürün yoktur.</p>
${donations(settings)}
<p>Ödemediğiniz bir bağışı uygulamadan iptal edebilirsiniz; kartınızdan para çekilmez.</p>
${company(settings)}
<section lang="en">
<h2>Delivery, cancellation and refunds, in short</h2>
<p>${nothingSoldEnglish} There is nothing to deliver or to send back. ${donationsEnglish(settings)}</p>
</section>`;

/**
 * Opens with donations and not with nothingSold, as it is about paying alone. It promises that no
 * more than amount, charity and completion are stored, so another stored payment detail would need
 * a new sentence in both languages.
 */
const payment = (settings: Settings) => html`
${donations(settings)}
<p>Kart bilgileri yalnızca ödeme kuruluşunun kendi güvenli sayfasında yazılır. Velmora'nın sunucusu kart numaranızı görmez ve saklamaz; yalnızca tutarı, kuruluşu ve ödemenin tamamlanıp tamamlanmadığını saklar.</p>
<p>Velmora e-posta, telefon veya mesajla kart bilgisi istemez.</p>
${company(settings)}
<section lang="en">
<h2>Secure payment, in short</h2>
<p>${donationsEnglish(settings)} Card details are typed only on the payment provider's own page; Velmora never sees or stores them, and never asks for them by mail, phone or message.</p>
</section>`;

/** Stands above a page in which the operator has not said everything. */
export const incomplete = html`
<p class="notice problem">Bu sayfa eksik: işaretli yerleri hizmeti işleten, sunucunun ayarlarında doldurmalıdır.
<span lang="en">This page is incomplete: the operator must fill in the marked places in the server's settings.</span></p>`;

/**
 * The content is a function because company, services and donations depend on the settings. Its
 * result may contain marks but not the warning about them: whoever shows the page has to put
 * incomplete above it.
 */
export interface LegalPage {
  title: string;
  content: (settings: Settings) => Html;
}

/** By their addresses, which the app links to. */
export const LEGAL_PAGES: Record<string, LegalPage> = {
  '/drelma/gizlilik-kvkk.html': { title: 'Gizlilik ve KVKK', content: privacy },
  '/drelma/kullanim-kosullari.html': { title: 'Kullanım Koşulları', content: terms },
  '/on-bilgilendirme-formu.php': { title: 'Ön Bilgilendirme Formu', content: preliminary },
  '/drelma/mesafeli-satis-sozlesmesi.html': { title: 'Mesafeli Satış Sözleşmesi', content: distance },
  '/drelma/teslimat-iptal-iade.html': { title: 'Teslimat, İptal ve İade', content: refund },
  '/drelma/guvenli-odeme.html': { title: 'Güvenli Ödeme', content: payment },
};
