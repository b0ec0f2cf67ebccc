import { mediaOrigin } from '../../config';

/** Uploaded pictures are told by their path; any other address is complete. */
export const mediaUrl = (address: string): string => (address.startsWith('/uploads') ? mediaOrigin + address : address);
