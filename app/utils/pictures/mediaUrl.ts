import { mediaOrigin } from '../../config';

/** Uploaded pictures are told by their path; any other address is complete. */
export const mediaUrl = (address: string): string => (address.startsWith('/uploads') ? mediaOrigin + address : address);

/** For addresses of which any relative one lies at the media origin. */
export const resolveRemoteUrl = (address: string): string =>
  address === '' || /^(data:|https?:\/\/)/i.test(address) ? address : `${mediaOrigin}/${address.replace(/^\/+/, '')}`;
