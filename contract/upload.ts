export interface UploadedFile {
  id: number;
  /** Path below the media origin; `fullurl` is the whole address. */
  url: string;
  fullurl: string;
  /** 0 for a file that is no picture. */
  width: number;
  height: number;
}
