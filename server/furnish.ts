import { readCommunitySamples } from './community/files';
import { settleCommunity } from './community/samples';
import type { Content } from './content';
import { inTransaction } from './database/database';
import type { House } from './house';
import { readEditorsBooks, settleEditorsBooks } from './people/editorsBooks';
import { readPeople } from './people/sampleLearners';
import { readVoices, settleVoices } from './people/sampleVoices';

/** Gives an install what it begins with. All or nothing: the first start may be cut short, and another one may begin at the same moment. */
export function furnish(house: House, content: Content): void {
  inTransaction(house.db, () => {
    content.refresh();
    if (!house.settings.samples) return;
    house.sampleLearners.settle(readPeople());
    settleVoices(house, readVoices());
    settleCommunity(house, readCommunitySamples());
    settleEditorsBooks(house, readEditorsBooks());
  });
}
