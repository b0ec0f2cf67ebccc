import { endpointsBelow } from './request/endpoints';
import { apiGet, type RequestOptions } from './request/request';

/** How the learner studies, and which guides were closed for good. `save` takes the fields that change. */
export const studySettingApi = {
  get: (options?: RequestOptions) => apiGet('/study_setting/get', {}, options),
  save: endpointsBelow('/study_setting/').post('save'),
};
