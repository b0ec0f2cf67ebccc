/** What a learner may say is wrong with something that another one wrote or said. */
export interface ReportMeta {
  reason_options: readonly string[];
}
