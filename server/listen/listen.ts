/*
 * Builds the listening stores around one shared catalogue and connects the history to the usage
 * events. The catalogue starts empty, so its replace has to be called with the content before ids
 * can be found.
 */
import type { UsageEvents } from '../analytics/usageEvents';
import type { Clock } from '../clock';
import type { Db } from '../database/database';
import { AbSettings } from './abSettings';
import { ListenCatalogue } from './catalogue';
import { FollowSettings } from './followSettings';
import { historyEvents, ListenHistory } from './history';
import { ListenShares } from './shares';
import { ListenShelves } from './shelves';
import { ListenStars } from './stars';

/** The stores of listening and shadowing. */
export function openListen(db: Db, clock: Clock, usageEvents: UsageEvents) {
  const catalogue = new ListenCatalogue();
  // Stars and history are made before the shelves, which take both.
  const stars = new ListenStars(db, catalogue);
  const history = new ListenHistory(db, clock, catalogue);
  // The history does not subscribe by itself: without this callback no practice would be recorded.
  usageEvents.onAdded(historyEvents, (userId, event) => history.follow(userId, event));
  return {
    catalogue,
    stars,
    history,
    shelves: new ListenShelves(catalogue, stars, history),
    shares: new ListenShares(db, clock, catalogue),
    abSettings: new AbSettings(db, catalogue),
    followSettings: new FollowSettings(db),
  };
}

export type Listen = ReturnType<typeof openListen>;
