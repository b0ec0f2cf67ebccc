/** Every answer of the back end. `code` 1 is success, 401 ends the login, anything else is a refusal named by `msg`. */
export interface ApiEnvelope<T = unknown> {
  code: number;
  msg: string;
  data: T;
}

/** One page of rows. */
export interface Listed<Row> {
  list: Row[];
  /** Of all pages. */
  total: number;
}
