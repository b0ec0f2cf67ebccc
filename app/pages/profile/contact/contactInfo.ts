import type { ContactFaq, SiteInfo } from '../../../../contract/site';
import { shownSupportEmail } from '../../../utils/contact/supportEmail';
import { type FieldsOf, recordsOf, trimmedText } from '../../../utils/records/fields';

type ContactInfo = Pick<SiteInfo, 'contact_email' | 'service_time_weekday' | 'service_time_weekend'>;

export type Faq = Pick<ContactFaq, 'title' | 'answer'>;

/** What a text is that the server leaves empty, or still sends in a form that no longer holds. */
const serviceTimes = {
  service_time_weekday: { retired: '09:00 - 21:00', usual: '09:00 - 18:00' },
  service_time_weekend: { retired: '10:00 - 18:00', usual: '假期缘故，消息反馈较慢请见谅' },
} as const;

/** What the answer doesn't name stays as it was. */
export function readContactInfo(site: FieldsOf<SiteInfo>, before?: ContactInfo): ContactInfo {
  const text = (name: keyof ContactInfo) => trimmedText(typeof site[name] === 'string' ? site[name] : before?.[name]);
  const hours = (name: keyof typeof serviceTimes) =>
    ['', serviceTimes[name].retired].includes(text(name)) ? serviceTimes[name].usual : text(name);
  return {
    contact_email: shownSupportEmail(text('contact_email')),
    service_time_weekday: hours('service_time_weekday'),
    service_time_weekend: hours('service_time_weekend'),
  };
}

export function readFaqs({ contact_faqs: faqs = [] }: FieldsOf<SiteInfo>): Faq[] {
  if (!Array.isArray(faqs)) throw new Error('invalid_contact_faqs');
  const placeOf = ({ sort }: FieldsOf<ContactFaq>): number => Number(sort) || 0;
  return recordsOf<ContactFaq>(faqs)
    .filter(({ title, answer }) => trimmedText(title) && trimmedText(answer))
    .sort((one, other) => placeOf(one) - placeOf(other))
    .map(({ title, answer }) => ({ title: String(title), answer: String(answer) }));
}

/** A profile on the site itself, or one of its short links. */
export function isProfileLink(link: string, [webHost, ...shortHosts]: readonly string[]): boolean {
  const [, host = '', path = ''] = /^https:\/\/([a-z\d.-]+)(\/[\w/-]+)(?:[?#]\S*)?$/.exec(link.toLowerCase()) ?? [];
  return host === webHost ? /^\/user\/profile\/[\w-]+\/?$/.test(path) : shortHosts.includes(host);
}
