/** A picture that leads somewhere. */
export interface Banner {
  title: string;
  image: string;
  /** As `image`. */
  image_full: string;
  link: string;
  /** "none", "url" for a web address, anything else for a page. */
  link_type: string;
}
