// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { createApp, defineComponent, h, nextTick } from 'vue';
import { sitExam } from '../../../../server/exam/testExam';
import { sourceFigureGateMixin } from '../../../mixins/exam/sourceFigureGateMixin';
import { openApp } from '../../../testing/openApp';
import { validateSourceFigureContract } from '../../../utils/exam/figures/sourceFigureContract';
import { verifyItemSourceFigures } from '../../../utils/exam/figures/sourceFigures';
import { normalizeSessionQuestions } from '../../../utils/exam/questions/examQuestion';
import ExamSourceFigures from './ExamSourceFigures.vue';

const PAPER = 51;
const [PLAIN, NOTICE] = [42, 43];
/**
 * The panel asks for exactly this width: with 899 in its place the picture counts as incomplete
 * and the gate stays shut.
 */
const SIZE = { naturalWidth: 900, naturalHeight: 780 };
const BROKEN = '原卷图像来源或加载异常，请重新进入。';
/**
 * Has the length and the letters of a SHA-256 in hex, so a case that uses it fails because the
 * digest differs and not because it is malformed.
 */
const DIGEST = 'a'.repeat(64);

/** The reading section of the first paper as the server sends it; its last question is about a notice. */
async function readingQuestions() {
  const app = await openApp('/pages/profile/agreement');
  const exam = await sitExam(app.learner, { mode: 'subject', paper_id: PAPER, section_code: 'reading' });
  return { app, questions: normalizeSessionQuestions(await exam.questions(), { sourceFigureExecution: true }).byNo };
}

/** A copy of a record with other values at some paths, such as "blocks.0.alt". */
function edited<Value extends object>(record: Value, edits: Record<string, unknown>): Value {
  // The cases start from one shared record, so each works on its own deep copy; otherwise an edit
  // would leak into the cases after it.
  const copy = JSON.parse(JSON.stringify(record)) as Value;
  for (const [path, value] of Object.entries(edits)) {
    const steps = path.split('.');
    // Walks to the object that holds the last step. For "blocks.0.alt" that is blocks[0], on which
    // alt is then set; array indexes work because they are plain keys. A last step that does not
    // exist yet is added, which is how the "extra" keys arise, but a missing step before it
    // throws. Edits apply in their order, so a later path sees what an earlier one wrote.
    const holder = steps.slice(0, -1).reduce((inner: object, step) => Reflect.get(inner, step) as object, copy);
    Reflect.set(holder, steps.at(-1)!, value);
  }
  return copy;
}

describe('verifying figures', () => {
  const [contract, image, panel] = ['source_figures', 'source_figures.blocks.0', 'source_figure_execution.panels.0'];
  // The binding is stored twice, in the block and in its receipt. Both copies get the same value
  // here, so the check reaches the rule about the value itself. Changing the receipt's copy alone
  // ends in receipt_binding_invalid instead.
  const bound = (field: string, value: unknown) => ({
    [`${image}.binding.${field}`]: value,
    [`${image}.receipt.binding.${field}`]: value,
  });
  // Puts the text behind the picture. An accepted text does not raise the number of blocks in the
  // result, which stays at 1.
  const text = (html: string) => ({ [`${contract}.blocks.1`]: { kind: 'text', html } });

  it('names the first rule that a record breaks', async () => {
    const { questions } = await readingQuestions();
    const notice = questions[NOTICE]!;
    // Each row holds the edits and the end of the code they must lead to; an empty end means that
    // the record still passes. The rows for bytes mark the limit: 20 × 1024 × 1024 = 20,971,520 is
    // accepted, one byte more is refused.
    const cases: [Record<string, unknown>, string][] = [
      [{ [`${contract}.extra`]: 1 }, 'contract_keys_invalid'],
      [{ source_figure_owner: null }, 'expected_owner_missing'],
      [{ [`${contract}.paper_id`]: String(PAPER) }, 'owner_or_revision_mismatch'],
      [{ 'source_figure_owner.set_revision': 1 }, 'owner_or_revision_mismatch'],
      [{ [`${contract}.contract_inner_sha256`]: DIGEST }, 'pin_mismatch'],
      [{ [`${contract}.version`]: 2 }, 'scope_invalid'],
      [{ [`${contract}.execution_allowed`]: true }, 'review_state_invalid'],
      [{ [`${contract}.blocks`]: [] }, 'blocks_invalid'],
      [text('<p onclick="x()">案内</p>'), 'text_changed'],
      [text('<p>案内</p>'), ''],
      [{ [image]: null }, 'image_keys_invalid'],
      [{ [`${image}.alt`]: '' }, 'panel_invalid'],
      [bound('item_id', 7), 'cross_owner'],
      [{ [`${contract}.blocks.1`]: (notice.source_figures!['blocks'] as unknown[])[0] }, 'slot_or_duplicate_invalid'],
      [bound('source_id', 'src-1'), 'source_invalid'],
      [bound('bytes', 0), 'dimensions_invalid'],
      [bound('bytes', 20_971_520), ''],
      [bound('bytes', 20_971_521), 'dimensions_or_uri_invalid'],
      [bound('public_asset_uri', 'https://elsewhere.example/a.png'), 'dimensions_or_uri_invalid'],
      [{ [`${image}.receipt.synthetic_fixture`]: true }, 'receipt_invalid'],
      [{ [`${image}.receipt.binding.bytes`]: 1 }, 'receipt_binding_invalid'],
      [{ [`${image}.receipt.rect_pixels.0`]: 1 }, 'crop_bounds_invalid'],
      [{ [`${image}.receipt.pixel_evidence_mode`]: 'approved_student_derivative' }, 'derivative_invalid'],
      [{ [`${image}.receipt.student_derivative_approval_sha256`]: 'x' }, ''],
      [{ 'source_figure_owner.extra': 1 }, 'expected_owner_invalid'],
      [{ set_id: 7 }, 'question_owner_mismatch'],
      [{ 'options.0.key': 'B' }, 'option_keys_invalid'],
      [{ 'source_figure_execution.content_sha256': DIGEST }, 'execution_owner_mismatch'],
      [{ 'source_figure_execution.panels': [] }, 'execution_panels_missing'],
      [{ ...bound('slot', 'non_scored_example'), [`${image}.slot`]: 'non_scored_example' }, 'execution_role_invalid'],
      [{ [`${panel}.width`]: 899 }, 'execution_panel_mismatch'],
      [{ [`${panel}.uri`]: '/uploads/a.png' }, 'execution_uri_mismatch'],
      [{ [`${panel}.option_keys`]: [...'BACD'] }, 'execution_options_mismatch'],
      [{ [`${panel}.panel_kind`]: 'option_panel', [`${panel}.visible_labels`]: [...'1234'] }, ''],
      [
        { [`${panel}.panel_kind`]: 'option_panel', [`${panel}.visible_labels`]: [...'abcd'] },
        'execution_labels_mismatch',
      ],
    ];
    for (const [edits, rule] of cases) {
      const { code, blocks, executionAllowed } = verifyItemSourceFigures(PAPER, edited(notice, edits));
      // A refusal leaves nothing to show: 'cross_owner' becomes exam_source_figure_cross_owner
      // with 0 blocks and no execution. A passing record has an empty code, its 1 picture and
      // execution allowed.
      const expected = rule ? [`exam_source_figure_${rule}`, 0, false] : ['', 1, true];
      // The edits serve as the message, since a failure inside the loop would not tell which row
      // it belongs to.
      expect([code, blocks.length, executionAllowed], JSON.stringify(edits)).toEqual(expected);
    }
    // A question without figures is an error for this check too. Its code begins with
    // "exam_source_figures", in the plural, so it cannot be a row of the table above.
    expect(verifyItemSourceFigures(PAPER, questions[PLAIN])).toMatchObject({
      status: 'error',
      code: 'exam_source_figures_absent',
    });
    // The record is intact here; it is the query in the base address that must be refused.
    const fromOddBase = validateSourceFigureContract(
      notice.source_figures,
      notice.source_figure_owner,
      'https://a.example/api?x',
    );
    expect(fromOddBase.code).toBe('exam_source_figure_runtime_origin_invalid');
  });
});

describe('the gate of an answering page', () => {
  // Mounts the smallest page that the mixin can work with: it supplies paperId, questionsByNo and
  // currentNo as data. The edits touch the notice only, so the other questions stay as the server
  // sent them.
  async function showNotice(edits: Record<string, unknown> = {}) {
    const { app, questions } = await readingQuestions();
    const Page = defineComponent({
      mixins: [sourceFigureGateMixin],
      data: () => ({
        paperId: String(PAPER),
        questionsByNo: { ...questions, [NOTICE]: edited(questions[NOTICE]!, edits) },
        currentNo: NOTICE,
      }),
      // Closes the circle between page and component: the mixin's props go down, and the
      // component's ready and error events go back to the mixin's handlers, which move the gate.
      render() {
        const listeners = { onReady: this.onSourceFigureReady, onError: this.onSourceFigureError };
        return h(ExamSourceFigures, { ...this.sourceFigureProps, ...listeners });
      },
    });
    const root = document.createElement('div');
    const page = createApp(Page).mount(root) as InstanceType<typeof Page>;
    // The test environment decodes no pictures, so the size is set by hand before the event is
    // sent. The default picture is looked up at each call and is therefore the one now on the
    // page. Properties defined this way are fixed: a second call on the same element with another
    // size would throw.
    const fire = async (type: string, size = SIZE, image = root.querySelector('img')!) => {
      for (const [name, value] of Object.entries(size)) Object.defineProperty(image, name, { value });
      image.dispatchEvent(new Event(type));
      await nextTick();
    };
    const gate = () => [page.sourceFigureGateReady, page.sourceFigureSubmissionReady, page.sourceFigureGateError];
    // Changes the question first and then returns the promise of the next render, so awaiting it
    // shows the new question.
    const moveTo = (no: number) => ((page.currentNo = no), nextTick());
    return { phone: app.phone, root, fire, gate, moveTo };
  }

  it('opens when the picture has loaded, and for each visit anew', async () => {
    const { phone, root, fire, gate, moveTo } = await showNotice();
    const firstPicture = root.querySelector('img')!;
    // A tap before the picture has loaded must not open the preview.
    root.querySelector('button')!.click();
    expect([gate(), phone.previewed]).toEqual([[false, false, ''], []]);

    // A question without figures has nothing to wait for. Handing in is allowed as well although
    // the notice's picture never loaded, because its record is in order.
    await moveTo(PLAIN);
    expect([gate(), root.textContent]).toEqual([[true, true, ''], '']);
    await moveTo(NOTICE);
    // The event comes late, from the picture of the earlier visit that is no longer on the page.
    // It must not open the gate for the new picture.
    await fire('load', SIZE, firstPicture);
    expect(gate()).toEqual([false, false, '']);

    await fire('load');
    expect([gate(), root.textContent]).toEqual([[true, true, ''], '点击图片放大查看']);
    root.querySelector('button')!.click();
    // Both visits show the same address, so the first element's src can stand for the second's.
    expect(phone.previewed).toEqual([firstPicture.src]);
  });

  it.each([
    ['fails to load', 'error', SIZE],
    ['is one pixel too narrow', 'load', { ...SIZE, naturalWidth: 899 }],
  ])('stays shut when the picture %s', async (_, event, size) => {
    const { root, fire, gate } = await showNotice();
    await fire(event, size);
    expect(gate()).toEqual([false, false, BROKEN]);
    expect(root.textContent).toContain('原卷图像未能完整显示，请重新进入或查看原资料。');
  });

  it.each([
    [
      { source_figure_status: 'pending', source_figure_execution: null },
      '原卷图像来源已接入，展示与考试执行尚待验收。',
    ],
    [{ source_figure_execution: null }, BROKEN],
    [{ 'source_figure_execution.version': 2 }, BROKEN],
  ])('lets nobody answer or hand in, even from another question, with %o', async (edits, text) => {
    const { root, fire, gate, moveTo } = await showNotice(edits);
    // Some of these records may show no picture at all. Where there is one it loads properly, so
    // the shut gate is due to the record and not to the picture.
    if (root.querySelector('img')) await fire('load');
    expect(gate()).toEqual([false, false, text]);
    await moveTo(PLAIN);
    // The plain question itself is ready, but handing in concerns the whole paper and stays barred
    // by the notice's record. With an intact record the same move gives true for both.
    expect(gate()).toEqual([true, false, '']);
  });
});
