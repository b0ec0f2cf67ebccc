import type { TextRange } from './paper';

/** What of a question is shown as its paper prints it comes with a record that pins it to one revision of one item and names its source. */

interface ItemPin {
  paper_id: number;
  set_id: number;
  item_id: number;
  paper_revision: number;
  set_revision: number;
}

export interface SnapshotOwner extends ItemPin {
  section_id: number;
  option_keys: string[];
  content_sha256: string;
}

interface Snapshot {
  schema: string;
  origin: string;
  owner: SnapshotOwner;
  resource_key: string;
  source_id: string;
  source_sha256: string;
  source_receipt_sha256: string;
  ledger_payload_sha256: string;
  ledger_provenance_sha256: string;
}

export interface OptionLabelSnapshot extends Snapshot {
  labels: { key: string; label: string }[];
}

/** Of a question whose options the paper numbers or letters itself. */
export interface PrintedLabels {
  original_option_label_status: 'valid';
  original_option_label_owner: SnapshotOwner;
  original_option_labels: OptionLabelSnapshot;
}

export interface SourceAnalysisSnapshot extends Snapshot {
  content: {
    role: string;
    source_body: string;
    prefix: string;
    source_ranges: TextRange[];
    analysis_ranges: TextRange[];
    analysis_html: string;
    source_evidence: {
      source_id: string;
      source_pdf_sha256: string;
      source_page: number;
      source_sidecar_sha256: string;
      source_review_sha256: string;
    };
    source_ranges_coordinate_space: string;
    analysis_ranges_coordinate_space: string;
  };
}

/** Of a question whose analysis has underlined words. */
export interface PrintedAnalysis {
  source_analysis_status: 'valid';
  source_analysis_owner: SnapshotOwner;
  source_analysis_rich: SourceAnalysisSnapshot;
}

/** What binding and panel of a figure both say of it. */
interface FigureIdentity {
  figure_key: string;
  width: number;
  height: number;
  source_id: string;
  source_sha256: string;
  image_sha256: string;
}

export interface FigureBinding extends ItemPin, FigureIdentity {
  slot: string;
  source_attachment_id: number;
  image_attachment_id: number;
  public_asset_uri: string;
  bytes: number;
}

/** Where on which page of the source the picture was cut out. */
export interface FigureReceipt {
  schema: string;
  synthetic_fixture: boolean;
  binding: FigureBinding;
  rootproof_sha256: string;
  page_image_sha256: string;
  page_1based: number;
  source_page_count: number;
  page_width: number;
  page_height: number;
  rect_pixels: number[];
  pixel_evidence_mode: string;
}

export interface FigureBlock {
  kind: 'source_image';
  slot: string;
  figure_key: string;
  panel_mode: string;
  alt: string;
  caption: null;
  binding: FigureBinding & { receipt_sha256: string };
  receipt: FigureReceipt;
}

interface FigurePins extends ItemPin {
  content_sha256: string;
  contract_inner_sha256: string;
}

export interface FigureOwner extends FigurePins {
  ledger_payload_sha256: string;
  ledger_provenance_sha256: string;
}

/** It never clears itself for answering: that is the part of the execution record. */
export interface FigureContract extends FigureOwner {
  version: 1;
  resource_key: string;
  blocks: FigureBlock[];
  source_pixel_identity_status: string;
  content_review: 'pending';
  layout_review: 'pending';
  execution_allowed: false;
  synthetic_fixture: false;
  public_asset_uri_protection_claim: false;
}

export interface FigurePanel extends FigureIdentity {
  panel_kind: string;
  receipt_sha256: string;
  uri: string;
  role_review_sha256: string;
  option_keys: string[];
  visible_labels: string[];
}

export interface FigureExecution extends FigurePins {
  version: 1;
  panels: FigurePanel[];
}

/** Of a question with figures that must be seen whole before it is answered. */
export interface PrintedFigures {
  source_figure_status: 'ready';
  source_figure_owner: FigureOwner;
  source_figures: FigureContract;
  source_figure_execution: FigureExecution;
}
