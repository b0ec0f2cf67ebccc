import { workbookApi } from '../../api/workbookApi';
import { change, whenChanged } from '../async/lastChange';

const THING = 'current wordbook';

/** Makes a wordbook the one that is learned. Answers whether the learner has chosen no other one since. */
export const chooseWorkbook = (workbook_id: number): Promise<boolean> =>
  change({ thing: THING, to: { workbook_id }, send: async (book) => void (await workbookApi.setCurrent(book)) });

/** Who asks for the current book while another one is being chosen would be told of the old one. */
export const whenWorkbookChosen = (): Promise<void> => whenChanged(THING);
