/** What a phone asks about the app itself, before anybody has logged in. */

/** How the operator is reached, as `content/site.json` says. */
export interface SiteInfo {
  contact_email: string;
  contact_phone: string;
  /** Address of a picture. */
  contact_wechat_qr: string;
  service_time_weekday: string;
  service_time_weekend: string;
  contact_faqs: ContactFaq[];
}

export interface ContactFaq {
  sort: number;
  title: string;
  answer: string;
}

export interface ShareConfigAnswer {
  title: string;
  description: string;
  /** Empty where the app shares its own address. */
  link: string;
  /** By what is shared. */
  scene_links: Partial<Record<'learn' | 'practice' | 'listen', string>>;
}

/** A package for apps that were installed on phones. */
export interface AppUpdateOffer {
  update_available: 1;
  version_code: number;
  version_name: string;
  release_notes: string;
  /** 1 when learners cannot put it off. */
  force_update: number;
  package_url: string;
  /** Bytes. */
  package_size: number;
  package_sha1: string;
}

/** A legal document as it is published now. */
export interface PublishedProtocol {
  key: string;
  category: 'app_protocol';
  title: string;
  /** HTML. */
  content: string;
}
