/*
 * Supplies the English wording of the six legal pages as functions from settings to Html,
 * collected under their keys in the exported object. Facts about the operator pass through told
 * and contact, which leave a mark with the setting's name where nothing is given. Blocks for
 * company, outside services and donations are built once and placed in the pages that need them.
 * Parts that depend on a feature follow its setting, so a page describes the server on which it is
 * shown. The functions keep no state and can be called in any order.
 */
import type { Settings } from '../settings.ts';
import { html } from './html.ts';
import { contact, itemsOf, type LegalTexts, told } from './legalFacts.ts';

/**
 * Closes each of the six pages, so a single missing company setting is enough to leave all of them
 * with a mark. The parameter takes company and supportEmail out of the settings, and both go on to
 * contact, which falls back to the support address when the company has none of its own.
 */
const company = ({ company, supportEmail }: Settings) => html`
<h2>Who provides the service</h2>
<p>${told(company.tradeName, 'COMPANY_NAME')}<br>
${told(company.address, 'COMPANY_ADDRESS')}<br>
Tax office and number: ${told(company.taxOffice, 'COMPANY_TAX_OFFICE')}, ${told(company.taxNumber, 'COMPANY_TAX_NUMBER')}<br>
MERSİS: ${told(company.mersisNumber, 'COMPANY_MERSIS_NUMBER')}<br>
KEP: ${told(company.kep, 'COMPANY_KEP')}<br>
Email: ${contact({ company, supportEmail })}<br>
Phone: ${told(company.phone, 'COMPANY_PHONE')}</p>`;

/** Who else gets something, as far as this server uses them. */
const outsideServices = (settings: Settings) =>
  itemsOf([
    settings.aiUrl && 'Estimates from meal photos: the photo that you take. The server deletes it after the answer.',
    settings.directionsUrl &&
      'Walking routes: where you are when you start a walk or ask for a route, also without an account; never your name.',
    settings.translationUrl && 'Translation of the interface: texts of the app itself, nothing about you.',
    settings.googleClientId &&
      'Signing in with Google: only if you choose it; Google tells us your name and email address.',
    settings.paymentKey && 'Donations: the payment provider, who alone sees your card details.',
    'Barcode lookups: Open Food Facts and UPCitemdb; only the barcode, without your name.',
    'Notifications: the notification service of your browser; the messages are encrypted, and it cannot read them.',
  ]);

/**
 * The sentences describe behaviour of other code, such as what is stored, who sees it and what the
 * app posts by itself, so they have to change along with that code. Two places depend on settings
 * besides contact and company: the location of the server, and the list of outside services. That
 * list arrives as bare items, hence the ul around it, and without any optional service it still
 * names barcode lookups and notifications.
 */
const privacy = (settings: Settings) => html`
<p>If you try Velmora without an account, your records stay on your phone alone. With an account they are kept on your phone and on this service's server.</p>

<h2>What we store</h2>
<ul>
<li>Your account: name, email address, country, avatar. Of your password we store only a hash, from which it cannot be recovered.</li>
<li>Your health records: meals, water and other drinks, walks, steps, sleep, heart rate, height and weight, calorie goal, mood. If you fill in the calorie questionnaire, also your age, sex and aim, and how much you work, sit and exercise. No sound is kept of the night, only noise levels and how long you snored.</li>
<li>Points, results of games and quizzes, friendships, challenges, and the stories, likes and comments that you post.</li>
<li>Your emergency contacts (name, phone, email) and reports of falls. Please tell these people; your phone calls them, not the server.</li>
<li>The address and name of the devices that get notifications, the times of your reminders, and whether medicines are among them, but not which ones.</li>
</ul>
<p>We show no advertising, sell no data, and use no tools that track you.</p>

<h2>Where</h2>
<p>The server is located in: ${told(settings.dataLocation, 'DATA_LOCATION')}.</p>

<h2>Who sees it</h2>
<ul>
<li>People whom you add as friends: your name, email address, avatar, country, ranking, the last seven days of steps, water, calories and sleep, the day's calorie goal, and your posts in the feed. The app itself also posts there when you start or finish a walk or reach a goal on it (the time, and the distance or the food that you walked off), and when you share something to another app.</li>
<li>If you accepted a company's invitation, the company's manager: your name, email address, country, department, points, and the day's steps, water and sleep.</li>
<li>Administrators of the service: your account details, your points, your age, and the rating that you gave the app.</li>
<li>Nobody else sees your weight, heart rate, mood, details of your sleep, walking routes or emergency contacts in the app. The table of countries shows averages only, and none of fewer than five people.</li>
</ul>
<p>These outside services get data when you use the feature:</p>
<ul>${outsideServices(settings)}</ul>

<h2>How long, and how to delete it</h2>
<p>Your records are kept for as long as your account exists. On the page <a href="/account-deletion?lang=en">Delete my account</a> you can delete your account and its records on the server at any time. Nutrition facts that you added to the product catalogue stay, without your name. The app then offers to clear the records on your phone as well.</p>

<h2>Your rights</h2>
<p>Under Article 11 of the Turkish Personal Data Protection Law No. 6698 you can ask what we know about you, have it corrected or deleted, and object to its use. Write to ${contact(settings)}. If the answer does not satisfy you, you can turn to the Turkish Personal Data Protection Board.</p>
${company(settings)}`;

/**
 * Both links carry lang=en so that the reader stays in English on the next page. The name of the
 * privacy page is repeated here by hand and matches its title in the exported object.
 */
const terms = (settings: Settings) => html`
<p>By using Velmora you accept the following.</p>
<ul>
<li><strong>It is no medical device.</strong> Steps, heart rate, sleep, calories and fall detection are approximate and cannot be used for diagnosis or treatment. Decide about your health together with your doctor.</li>
<li><strong>In an emergency, call 112 yourself.</strong> Fall detection and emergency calls depend on your phone, its permissions and the network; do not rely on them always working.</li>
<li>Your account is yours. Use an email address that is your own, and share your password with nobody.</li>
<li>Post nothing that harasses or misleads others or breaks the law. An administrator can suspend or close such accounts.</li>
<li>Ask the people whom you enter as emergency contacts first.</li>
<li>The app is free. The service may be interrupted at times; your records are then kept on your phone and sent later.</li>
<li>You can <a href="/account-deletion?lang=en">delete your account</a> at any time.</li>
</ul>
<p>For your personal data, see <a href="/drelma/gizlilik-kvkk.html?lang=en">Privacy and Data Protection</a>.</p>
${company(settings)}`;

/**
 * Plain text without a paragraph, because each of the pages that use it adds its own sentence or
 * closes the paragraph itself.
 */
const nothingSold = 'Velmora is free and sells no products, subscriptions or paid services.';

/** What holds of donations, the only payments there are. */
const donations = (settings: Settings) =>
  settings.paymentKey
    ? html`<p>The only payment that the app offers is a voluntary donation to a charity of your choice. You see the amount and the charity before you pay.</p>
<p>Transfer of donations to the charities, and refunds: ${told(settings.donationTerms, 'DONATION_TERMS')}</p>`
    : html`<p>Donations are switched off on this server; the app takes no payments at all.</p>`;

/**
 * The contact appears twice, for complaints and in the company block, and both take it from the
 * same function.
 */
const preliminary = (settings: Settings) => html`
<p>${nothingSold}</p>
${donations(settings)}
<p>For questions and complaints: ${contact(settings)}.</p>
${company(settings)}`;

/**
 * The second sentence follows from nothingSold and is true only as long as that is.
 */
const distance = (settings: Settings) => html`
<p>${nothingSold} So no distance sales agreement is made with you.</p>
${donations(settings)}
${company(settings)}`;

/**
 * How refunds work is left to the operator: the wording of DONATION_TERMS comes in through
 * donations, and only when a paymentKey is set.
 */
const refund = (settings: Settings) => html`
<p>${nothingSold} There is nothing to deliver, to cancel or to send back.</p>
${donations(settings)}
<p>You can cancel a donation in the app before you have paid it; your card is not charged.</p>
${company(settings)}`;

/**
 * Says what the server stores of a payment: amount, charity and completion. Storing anything more
 * would make this sentence untrue. The donations block brings its own paragraphs and therefore
 * stands alone.
 */
const payment = (settings: Settings) => html`
${donations(settings)}
<p>Card details are typed only on the payment provider's own secure page. Velmora's server neither sees nor stores your card number; it stores the amount, the charity, and whether the payment was completed.</p>
<p>Velmora never asks for card details by email, phone or message.</p>
${company(settings)}`;

/**
 * The type demands every LegalKey, so a page that lacks its English text fails the type check and
 * not a reader's request. The keys join this object to the table of addresses:
 * /drelma/teslimat-iptal-iade.html stands for refund, which gives the title Delivery, Cancellation
 * and Refunds and the function of that name. Functions are stored here, not finished pages,
 * because the settings are known only to the caller.
 */
export const english: LegalTexts = {
  privacy: { title: 'Privacy and Data Protection', content: privacy },
  terms: { title: 'Terms of Use', content: terms },
  preliminary: { title: 'Pre-contract Information', content: preliminary },
  distance: { title: 'Distance Sales Agreement', content: distance },
  refund: { title: 'Delivery, Cancellation and Refunds', content: refund },
  payment: { title: 'Secure Payment', content: payment },
};
