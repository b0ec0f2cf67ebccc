import { join } from 'node:path';
import { Accounts } from './accounts/accounts';
import { Codes } from './accounts/codes';
import { Sessions } from './accounts/sessions';
import { systemClock, type Clock } from './clock';
import { openDatabase, type Db } from './database/database';
import { Phone } from './phone/phone';
import type { Settings } from './settings';

/** What every domain may use. */
export interface House {
  settings: Settings;
  clock: Clock;
  db: Db;
  phone: Phone;
  codes: Codes;
  sessions: Sessions;
  accounts: Accounts;
}

/** The stores over one database, for the server and for the operator's command alike. */
export function openHouse(
  settings: Settings,
  clock: Clock = systemClock,
  db: Db = openDatabase(join(settings.dataFolder, 'varnelo.db')),
): House {
  const codes = new Codes(db, clock);
  const sessions = new Sessions(db, clock);
  return {
    settings,
    clock,
    db,
    phone: new Phone(clock),
    codes,
    sessions,
    accounts: new Accounts(db, clock, codes, sessions),
  };
}
