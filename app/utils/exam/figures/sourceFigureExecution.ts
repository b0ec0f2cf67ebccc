/*
 * Decides whether a question's figures may be used while it is being answered, by matching an
 * execution record against an already validated contract and the question on screen. The contract
 * check runs first, and the later steps read the contract only once it is valid. Option keys come
 * from the context, then each panel is compared with the source image at the same position. A
 * failed demand leaves through the one catch as a failed check with its code. Success narrows the
 * blocks to source images and gives them a new identity.
 */
import type {
  FigureBlock,
  FigureContract,
  FigureExecution,
  FigureOwner,
  FigurePanel,
} from '../../../../contract/exam/snapshots';
import { type FieldsOf, recordOf, recordsOf } from '../../records/fields';
import { errorCodeOf } from '../examErrors';
import { hasExactKeys, isDigest, sameJson } from '../snapshots/snapshotOwner';
import {
  agreeOn,
  demand,
  failedCheck,
  OWNER_IDS,
  OWNER_KEYS,
  OWNER_REVISIONS,
  type SourceFigureCheck,
  validateSourceFigureContract,
} from './sourceFigureContract';

/**
 * Serves twice: as keys the execution record must have, and as the fields compared with the
 * contract. A name added here is therefore both required and checked.
 */
const PINNED = [...OWNER_IDS, ...OWNER_REVISIONS, 'content_sha256', 'contract_inner_sha256'] as const;
const BOUND = [
  'figure_key',
  'width',
  'height',
  'source_id',
  'source_sha256',
  'image_sha256',
  'receipt_sha256',
] as const;
/**
 * BOUND is spread in because those fields are compared with the binding under the same names. The
 * others get their own checks in checkPanel.
 */
const PANEL_KEYS = [...BOUND, 'panel_kind', 'uri', 'role_review_sha256', 'option_keys', 'visible_labels'] as const;
const MAX_OPTIONS = 6;

/** Whether the figures are cleared for answering the question on screen. Only their pictures are shown then. */
export function validateSourceFigureExecution(
  contract: unknown,
  expectedOwner: unknown,
  execution: unknown,
  context: unknown,
): SourceFigureCheck {
  const check = validateSourceFigureContract(contract, expectedOwner);
  if (check.status !== 'valid') return failedCheck(check.code);
  try {
    const verified = recordOf<FigureContract>(contract);
    demand(hasExactKeys<FigureOwner>(expectedOwner, OWNER_KEYS), 'expected_owner_invalid');
    const optionKeys = optionKeysOf(context, verified);

    demand(hasExactKeys<FigureExecution>(execution, ['version', 'panels', ...PINNED]), 'execution_keys_invalid');
    demand(execution.version === 1, 'execution_version_invalid');
    demand(agreeOn(PINNED, execution, verified), 'execution_owner_mismatch');
    const images = recordsOf<FigureBlock>(verified.blocks).filter(({ kind }) => kind === 'source_image');
    const panels: unknown = execution.panels;
    // Panels are paired with images by position, so equal lengths ensure that no image lacks a
    // panel and no panel goes unchecked. A contract without source images fails too.
    demand(images.length > 0 && Array.isArray(panels) && panels.length === images.length, 'execution_panels_missing');
    images.forEach(({ binding }, index) =>
      checkPanel(panels[index], recordOf<FigureBlock['binding']>(binding), optionKeys),
    );

    // Context and execution are part of the identity, so a change in either makes picture loads
    // begun under the old one count as stale.
    const identity = `${check.identity}:student:${JSON.stringify([context, execution])}`;
    const blocks = check.blocks.filter(({ kind }) => kind === 'source_image');
    return {
      ...check,
      identity,
      blocks: blocks.map((block) => ({ ...block, contractIdentity: identity })),
      executionAllowed: true,
    };
  } catch (error) {
    return failedCheck(errorCodeOf(error) || 'exam_source_figure_execution_invalid');
  }
}

function optionKeysOf(context: unknown, contract: FieldsOf<FigureContract>): unknown[] {
  demand(hasExactKeys(context, ['paperId', 'setId', 'itemId', 'optionKeys']), 'question_context_invalid');
  const { paperId, setId, itemId, optionKeys: keys } = context;
  demand(
    agreeOn(OWNER_IDS, { paper_id: paperId, set_id: setId, item_id: itemId }, contract),
    'question_owner_mismatch',
  );
  // An empty list passes here, for questions without options; checkPanel then refuses an option
  // panel for it.
  demand(
    Array.isArray(keys) &&
      keys.length <= MAX_OPTIONS &&
      keys.every((key) => typeof key === 'string' && /^[A-F1-6]$/.test(key)) &&
      new Set(keys).size === keys.length,
    'option_keys_invalid',
  );
  return keys;
}

function checkPanel(panel: unknown, binding: FieldsOf<FigureBlock['binding']>, optionKeys: unknown[]): void {
  demand(hasExactKeys<FigurePanel>(panel, PANEL_KEYS), 'execution_panel_keys_invalid');
  const { panel_kind: kind, visible_labels: labels } = panel;
  const showsOptions = kind === 'option_panel';
  demand(
    binding.slot === 'item_panel' &&
      (showsOptions || kind === 'question_illustration') &&
      isDigest(panel.role_review_sha256),
    'execution_role_invalid',
  );
  demand(agreeOn(BOUND, panel, binding), 'execution_panel_mismatch');
  // Compared apart from BOUND because the binding names this field differently.
  demand(panel.uri === binding.public_asset_uri, 'execution_uri_mismatch');
  demand(
    sameJson(panel.option_keys, optionKeys) && Array.isArray(labels) && !(showsOptions && optionKeys.length === 0),
    'execution_options_mismatch',
  );
  // With option keys A, B, C an option panel may show A, B, C or 1, 2, 3, as a whole list either
  // way. An illustration must declare no visible labels at all.
  const allowed = showsOptions ? [optionKeys, optionKeys.map((_, index) => String(index + 1))] : [[]];
  demand(
    allowed.some((shown) => sameJson(shown, labels)),
    'execution_labels_mismatch',
  );
}
