/**
 * Describes the consultation form: its empty state, the fields to type in, the choices to pick
 * from, and the checks. An entry is first cleaned to a single line and then judged by the check of
 * its field, which gives the message to show or an empty string.
 */
interface ConsultationForm {
  name: string;
  contact: string;
  japaneseLevel: string;
  planTime: string;
}

export type FieldName = keyof ConsultationForm;

/**
 * A new object at each call, so that changing one form leaves the next one empty.
 */
export const emptyForm = (): ConsultationForm => ({ name: '', contact: '', japaneseLevel: '', planTime: '' });

/**
 * The maxlength values repeat the upper limits in faultOf; change both together.
 */
export const textFields = [
  {
    name: 'name',
    id: 'consult-name',
    label: '称呼',
    hint: '',
    input: { placeholder: '请输入您的称呼', 'aria-label': '称呼，必填', maxlength: 30, confirmKey: 'next' },
  },
  {
    name: 'contact',
    id: 'consult-contact',
    label: '电话 / 微信',
    hint: '仅用于客服就本次留学咨询与您联系',
    input: { placeholder: '请输入手机号或微信号', 'aria-label': '电话或微信，必填', maxlength: 80, confirmKey: 'done' },
  },
] as const;

export const pickerFields = [
  {
    name: 'japaneseLevel',
    id: 'consult-level',
    label: '目前日语水平',
    spoken: '目前日语水平',
    items: ['零基础', 'N5', 'N4', 'N3', 'N2', 'N1', '其他'],
  },
  {
    name: 'planTime',
    id: 'consult-plan',
    label: '计划什么时候去日本',
    spoken: '计划赴日时间',
    items: ['3个月内', '半年内', '1年内', '1至2年', '2年以上', '暂未确定'],
  },
] as const;

/**
 * Control characters become spaces before runs are shortened, so a line break between two words
 * leaves one space and does not join them.
 */
export const cleanSingleLine = (text: string): string =>
  text
    .replace(/[\u0000-\u001f\u007f]+/g, ' ')
    .replace(/\s{2,}/g, ' ')
    .trim();

/** What is wrong with a cleaned entry; empty when nothing is. */
export const faultOf: Record<FieldName, (entry: string) => string> = {
  name(name) {
    if (!name) return '请填写称呼';
    return name.length > 30 ? '称呼不能超过30个字' : '';
  },
  // Both limits are included: 4 and 80 characters pass, 3 and 81 do not.
  contact(contact) {
    if (!contact) return '请填写电话或微信';
    return contact.length < 4 || contact.length > 80 ? '请填写4-80个字的电话或微信' : '';
  },
  japaneseLevel: (level) => (level ? '' : '请选择目前日语水平'),
  planTime: (time) => (time ? '' : '请选择计划赴日时间'),
};
