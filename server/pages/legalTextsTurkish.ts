import type { Settings } from '../settings.ts';
import { html } from './html.ts';
import { contact, itemsOf, type LegalTexts, told } from './legalFacts.ts';

const company = ({ company, supportEmail }: Settings) => html`
<h2>Hizmeti sunan</h2>
<p>${told(company.tradeName, 'COMPANY_NAME')}<br>
${told(company.address, 'COMPANY_ADDRESS')}<br>
Vergi dairesi ve numarası: ${told(company.taxOffice, 'COMPANY_TAX_OFFICE')}, ${told(company.taxNumber, 'COMPANY_TAX_NUMBER')}<br>
MERSİS: ${told(company.mersisNumber, 'COMPANY_MERSIS_NUMBER')}<br>
KEP: ${told(company.kep, 'COMPANY_KEP')}<br>
E-posta: ${contact({ company, supportEmail })}<br>
Telefon: ${told(company.phone, 'COMPANY_PHONE')}</p>`;

/** Who else gets something, as far as this server uses them. */
const outsideServices = (settings: Settings) =>
  itemsOf([
    settings.aiUrl && 'Öğün fotoğrafı tahmini: çektiğiniz fotoğraf. Sunucu fotoğrafı yanıttan sonra siler.',
    settings.directionsUrl &&
      'Yürüyüş rotası: yürüyüşe başladığınızda veya rota istediğinizde bulunduğunuz yer, hesabınız olmasa da; adınız gönderilmez.',
    settings.translationUrl && 'Arayüz çevirisi: uygulamanın kendi metinleri, sizinle ilgili hiçbir şey.',
    settings.googleClientId &&
      'Google ile giriş: yalnızca bu yolu seçerseniz; Google bize adınızı ve e-posta adresinizi bildirir.',
    settings.paymentKey && 'Bağış: ödeme kuruluşu; kart bilgilerinizi yalnızca o görür.',
    'Barkod sorgusu: Open Food Facts ve UPCitemdb; yalnızca barkod numarası, adınız olmadan.',
    'Bildirimler: tarayıcınızın bildirim hizmeti; iletiler şifrelidir, içeriğini okuyamaz.',
  ]);

const privacy = (settings: Settings) => html`
<p>Velmora'yı hesap açmadan denerseniz kayıtlarınız yalnızca telefonunuzda kalır. Hesap açarsanız kayıtlarınız telefonunuzda ve bu hizmetin sunucusunda tutulur.</p>

<h2>Neleri saklıyoruz</h2>
<ul>
<li>Hesap: adınız, e-posta adresiniz, ülkeniz, avatarınız. Şifrenizin kendisini değil, geri çevrilemeyen bir özetini saklarız.</li>
<li>Sağlık kayıtlarınız: öğünler, su ve içecekler, yürüyüşler, adım, uyku, nabız, boy ve kilo, kalori hedefi, ruh hali. Kalori anketini doldurursanız yaşınız, cinsiyetiniz, amacınız ve çalışma, oturma ve egzersiz alışkanlıklarınız da saklanır. Uyku sırasında ses kaydı saklanmaz; yalnızca gürültü düzeyleri ve horlama süreleri saklanır.</li>
<li>Puanlar, oyun ve test sonuçları, arkadaşlıklar, meydan okumalar, paylaştığınız hikâyeler, beğeniler ve yorumlar.</li>
<li>Acil durum kişileriniz (ad, telefon, e-posta) ve düşme bildirimleri. Bu kişilere haber vermeniz gerekir; onları sunucu değil, telefonunuz arar.</li>
<li>Bildirim alan cihazlarınızın adresi ve adı, hatırlatıcılarınızın saatleri ve aralarında ilaç olup olmadığı; hangi ilaç olduğu saklanmaz.</li>
</ul>
<p>Reklam göstermeyiz, verilerinizi satmayız ve kullanımınızı izleyen araçlar kullanmayız.</p>

<h2>Nerede</h2>
<p>Sunucunun bulunduğu yer: ${told(settings.dataLocation, 'DATA_LOCATION')}.</p>

<h2>Kim görür</h2>
<ul>
<li>Arkadaş olarak eklediğiniz kişiler: adınız, e-posta adresiniz, avatarınız, ülkeniz, puan sıralamanız, son yedi günün adım, su, kalori ve uyku değerleri, günün kalori hedefi ve akıştaki paylaşımlarınız. Yürüyüşe başladığınızda, yürüyüşü bitirdiğinizde veya yürürken bir hedefe ulaştığınızda uygulama da akışta paylaşım yapar: saati ve mesafeyi veya yürüyerek yaktığınız yiyeceği bildirir. Başka bir uygulamada bir şey paylaştığınızda da bunu akışta duyurur.</li>
<li>Bir şirketin davetini kabul ettiyseniz şirketin yöneticisi: adınız, e-posta adresiniz, ülkeniz, bölümünüz, puanlarınız ve günün adım, su ve uyku değerleri.</li>
<li>Hizmetin yöneticileri: hesap bilgileriniz, puanınız, yaşınız ve uygulamaya verdiğiniz değerlendirme.</li>
<li>Kilonuzu, nabzınızı, ruh halinizi, uyku ayrıntılarınızı, yürüyüş rotalarınızı ve acil durum kişilerinizi uygulamada sizden başka kimse göremez. Ülke tablosunda yalnızca ortalamalar yer alır; beşten az kişinin verisi gösterilmez.</li>
</ul>
<p>Şu dış hizmetler, siz ilgili özelliği kullandığınızda veri alır:</p>
<ul>${outsideServices(settings)}</ul>

<h2>Ne kadar süre, nasıl silinir</h2>
<p>Kayıtlarınız hesabınız durdukça saklanır. <a href="/account-deletion">Hesabımı sil</a> sayfasından hesabınızı ve sunucudaki kayıtlarınızı hemen silebilirsiniz. Ürün kataloğuna eklediğiniz besin değerleri, adınız olmadan kalır. Uygulama daha sonra, telefonunuzdaki kayıtları da silmeyi önerir.</p>

<h2>Haklarınız</h2>
<p>6698 sayılı Kişisel Verilerin Korunması Kanunu'nun 11. maddesine göre verilerinizi öğrenmek, düzelttirmek, sildirmek ve işlenmesine itiraz etmek için yazabilirsiniz: ${contact(settings)}. Yanıttan memnun kalmazsanız Kişisel Verileri Koruma Kurulu'na başvurabilirsiniz.</p>
${company(settings)}`;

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
${company(settings)}`;

const nothingSold = 'Velmora ücretsizdir ve uygulama içinde ürün, abonelik veya ücretli hizmet satılmaz.';

/** What holds of donations, the only payments there are. */
const donations = (settings: Settings) =>
  settings.paymentKey
    ? html`<p>Uygulamadan yapılabilen tek ödeme, seçtiğiniz bir yardım kuruluşu için gönüllü bağıştır. Tutarı ve kuruluşu ödemeden önce görürsünüz.</p>
<p>Bağışların kuruluşlara aktarılması ve iadesi: ${told(settings.donationTerms, 'DONATION_TERMS')}</p>`
    : html`<p>Bağış özelliği bu sunucuda kapalıdır; uygulama üzerinden hiçbir ödeme alınmaz.</p>`;

const preliminary = (settings: Settings) => html`
<p>${nothingSold}</p>
${donations(settings)}
<p>Sorularınız ve şikâyetleriniz için: ${contact(settings)}.</p>
${company(settings)}`;

const distance = (settings: Settings) => html`
<p>${nothingSold} Bu nedenle sizinle bir mesafeli satış sözleşmesi kurulmaz.</p>
${donations(settings)}
${company(settings)}`;

const refund = (settings: Settings) => html`
<p>${nothingSold} Teslim edilecek, iptal veya iade edilecek bir ürün yoktur.</p>
${donations(settings)}
<p>Ödemediğiniz bir bağışı uygulamadan iptal edebilirsiniz; kartınızdan para çekilmez.</p>
${company(settings)}`;

const payment = (settings: Settings) => html`
${donations(settings)}
<p>Kart bilgileri yalnızca ödeme kuruluşunun kendi güvenli sayfasında yazılır. Velmora'nın sunucusu kart numaranızı görmez ve saklamaz; yalnızca tutarı, kuruluşu ve ödemenin tamamlanıp tamamlanmadığını saklar.</p>
<p>Velmora e-posta, telefon veya mesajla kart bilgisi istemez.</p>
${company(settings)}`;

export const turkish: LegalTexts = {
  privacy: { title: 'Gizlilik ve KVKK', content: privacy },
  terms: { title: 'Kullanım Koşulları', content: terms },
  preliminary: { title: 'Ön Bilgilendirme Formu', content: preliminary },
  distance: { title: 'Mesafeli Satış Sözleşmesi', content: distance },
  refund: { title: 'Teslimat, İptal ve İade', content: refund },
  payment: { title: 'Güvenli Ödeme', content: payment },
};
