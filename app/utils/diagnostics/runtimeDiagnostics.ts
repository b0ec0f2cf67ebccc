/*
 * Turns a thrown value into a redacted event, stores it with the app's recent events, and builds
 * the JSON text that a learner can copy. Recording appends to one stored list and trims it from
 * the front, so the list runs from oldest to newest and the export takes its end. Both paths pass
 * through `readEvent`, which makes it the one place where event fields are redacted and given
 * their defaults. The build stamp has its own reader, used for the running app as well as for
 * stored events.
 */
import { platform } from '../../../platform/current';
import { isRecord, recordOf } from '../records/fields';
import { safeSetStorage } from '../storage/safeStorage';
import {
  currentRoute,
  normalizeRoute,
  nowText,
  readRouteBreadcrumbs,
  readStoredList,
  readStudyBreadcrumbs,
  readTime,
  recordRouteBreadcrumb,
  type RouteBreadcrumb,
  type StudyBreadcrumb,
} from './breadcrumbs';
import { redactDiagnosticText } from './redactDiagnosticText';
import { readVersionInfo } from './versionInfo';

/**
 * What went wrong and what the learner was doing, kept on the phone so that they can hand it to the support. Nothing here is sent by itself, and
 * nothing here fails towards its caller.
 */
interface DiagnosticEvent {
  type: string;
  message: string;
  stack: string;
  route: string;
  detail: string;
  at: string;
  build: BuildStamp;
  breadcrumbs: RouteBreadcrumb[];
  study_breadcrumbs: StudyBreadcrumb[];
}

/**
 * Besides the placeholders, this gives the list of build fields: `readBuild` walks these keys, so
 * a field missing here is dropped from stamps, old and new.
 */
const unknownBuild = {
  version_name: '未知版本',
  version_code: '未知构建号',
  build_sha: '待构建注入',
  build_time: '待构建注入',
  api_env: '未标注',
};
type BuildStamp = typeof unknownBuild;

const EVENTS_KEY = 'runtime_diagnostics_v1';
const EVENTS_KEPT = 50;
const EVENTS_EXPORTED = 20;
const DEFAULT_TYPE = 'runtime_error';

export function recordRuntimeError(
  type?: string,
  error?: unknown,
  { detail }: { detail?: unknown } = {},
): DiagnosticEvent {
  const event = readEvent({
    type,
    ...describeError(error),
    route: currentRoute(),
    detail,
    at: nowText(),
    build: currentBuild(),
    breadcrumbs: recordRouteBreadcrumb(),
    study_breadcrumbs: readStudyBreadcrumbs(),
  });
  // Cut from the end after appending: with 50 events stored, the 51st pushes out the oldest.
  safeSetStorage(platform.storage, EVENTS_KEY, [...readStoredList(EVENTS_KEY), event].slice(-EVENTS_KEPT));
  console.error('[runtime-diagnostics]', event.type, event.message, event.route);
  return event;
}

/** The document that a learner copies for the support. */
export function exportDiagnostics(): string {
  // Entries that are not records are filtered out before the slice, so they don't use up any of
  // the 20 places.
  const document = {
    schema: 'runtime_diagnostics_v3',
    exported_at: nowText(),
    build: currentBuild(),
    breadcrumbs: readRouteBreadcrumbs(),
    study_breadcrumbs: readStudyBreadcrumbs(),
    events: readStoredList(EVENTS_KEY).filter(isRecord).slice(-EVENTS_EXPORTED).map(readEvent),
  };
  return JSON.stringify(document, null, 2);
}

/** Redacts again what was stored: by an older version of the app, for instance. */
function readEvent(stored: Partial<Record<keyof DiagnosticEvent, unknown>>): DiagnosticEvent {
  // An event without breadcrumbs passes an empty list, not undefined, so the call differs from the
  // one without arguments in `exportDiagnostics`.
  return {
    type: redactDiagnosticText(stored.type) || DEFAULT_TYPE,
    message: redactDiagnosticText(stored.message),
    stack: redactDiagnosticText(stored.stack),
    route: normalizeRoute(stored.route),
    detail: redactDiagnosticText(stored.detail),
    at: readTime(stored.at),
    build: readBuild(stored.build),
    breadcrumbs: readRouteBreadcrumbs(stored.breadcrumbs ?? []),
    study_breadcrumbs: readStudyBreadcrumbs(stored.study_breadcrumbs ?? []),
  };
}

function readBuild(stored: unknown): BuildStamp {
  const build = recordOf(stored);
  // A field that is absent, or empty once redacted, gets its own placeholder; the others keep
  // their values.
  const fields = Object.entries(unknownBuild).map(([field, missing]) => [
    field,
    redactDiagnosticText(build[field]) || missing,
  ]);
  return Object.fromEntries(fields) as BuildStamp;
}

function currentBuild(): BuildStamp {
  try {
    const version = readVersionInfo();
    return readBuild({
      version_name: version.versionName,
      version_code: version.versionCode,
      build_sha: version.buildSha,
      build_time: version.buildTime,
      api_env: version.apiEnv,
    });
  } catch {
    // A throw while reading the version costs only the stamp; the event is still recorded.
    return unknownBuild;
  }
}

/** Anything can be thrown: errors, records of the phone, plain texts. */
function describeError(error: unknown): { message: unknown; stack?: unknown } {
  // `typeof null` is 'object', hence the second check. A thrown 'boom' becomes the message 'boom'.
  if (typeof error !== 'object' || error === null) return { message: error };
  try {
    // Reading fields may run getters that throw, so it happens inside the try. An Error with an
    // empty message falls back to its name; { errMsg: 'request:fail' } gives 'request:fail'.
    const { message, reason, errMsg, name, stack } = error as Record<string, unknown>;
    const reasonStack = isRecord(reason) ? reason['stack'] : undefined;
    return {
      message: error instanceof Error ? message || name : message || reason || errMsg || name,
      stack: stack || reasonStack,
    };
  } catch {
    return { message: '' };
  }
}
