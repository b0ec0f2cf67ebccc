import type { ApiEnvelope } from '../../../contract/envelope';
import type { HttpResponse } from '../../../platform/platform';
import { type FieldsOf, recordOf } from '../../utils/records/fields';

/** Of an envelope, a response, the transport's failure or an error: whatever a request or a page's own check has thrown. */
export type FailureFields = FieldsOf<ApiEnvelope & HttpResponse, 'errMsg' | 'message' | 'error'>;

export const failureFields = (failure: unknown): FailureFields => recordOf<FailureFields>(failure);
