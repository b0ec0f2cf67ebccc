/*
 * Books a checked training batch for a learner and answers with a receipt. The public method hands
 * the work to the receipts under the phone's token, so a repeated request does not book again. The
 * work itself updates word states, files unknown words in the wrong book and counts dictations.
 */
import type { BatchReceipt } from '../../contract/vocabulary/training';
import type { Dictionary } from '../dictionary/dictionary';
import type { Receipts } from '../http/receipts';
import { codedRefusal } from '../http/refusal';
import type { StudyEvents } from '../study/studyEvents';
import type { WordStates } from '../workbook/wordStates';
import type { Workbooks } from '../workbook/workbooks';
import type { WrongWords } from '../wrongBook/wrongWords';
import type { TrainingBatch } from './batch';

interface Needs {
  dictionary: Dictionary;
  receipts: Receipts;
  studyEvents: StudyEvents;
  wordStates: WordStates;
  workbooks: Workbooks;
  wrongWords: WrongWords;
}

/** Training lies outside the daily plan: it changes how well words are known, and makes none of them learned or due. */
export class TrainingResults {
  constructor(private readonly needs: Needs) {}

  save(userId: number, { clientToken, ...batch }: TrainingBatch): BatchReceipt {
    // The body leaves out the token, and a token that comes back with another body meets the
    // conflict code.
    const request = { kind: 'training', clientToken, body: batch, conflict: 'training_client_token_conflict' };
    return this.needs.receipts.once(userId, request, () => this.#book(userId, batch));
  }

  #book(userId: number, { kind, bookId, items }: Omit<TrainingBatch, 'clientToken'>): BatchReceipt {
    const { dictionary, studyEvents, wordStates, workbooks, wrongWords } = this.needs;
    // A book that is not found gives an empty set, so its wrong words are filed under 0.
    const inBook = new Set(workbooks.find(userId, bookId) ? workbooks.words(bookId) : []);
    for (const { entry_id: entryId, ...state } of items) {
      // Words before this one are already written, so the throw must undo them, too.
      if (!dictionary.revisionOf(entryId)) throw codedRefusal('training_entry_not_found');
      // Raising never lowers: 5 stays 5 when 3 is sent. An unknown word is set outright, so it can
      // fall.
      if (state.mark_type === 'known') wordStates.raise(userId, entryId, state);
      else {
        wordStates.set(userId, entryId, state);
        wrongWords.add(userId, entryId, inBook.has(entryId) ? bookId : 0);
      }
    }
    if (kind === 'dictation') studyEvents.add(userId, { kind: 'dictations', amount: items.length });
    return { saved_count: items.length, failed_count: 0 };
  }
}
