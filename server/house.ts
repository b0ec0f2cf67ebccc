import { join } from 'node:path';
import { Accounts } from './accounts/accounts';
import { Codes } from './accounts/codes';
import { Sessions } from './accounts/sessions';
import { ThirdAccounts } from './accounts/thirdAccounts';
import { systemClock, type Clock } from './clock';
import { openDatabase, type Db } from './database/database';
import type { IdentityProviders } from './identity/providers';
import { SimulatedIdentities } from './identity/simulated';
import { Phone } from './phone/phone';
import type { Settings } from './settings';
import { Uploads } from './uploads/uploads';

/** What every domain may use. */
export interface House {
  settings: Settings;
  clock: Clock;
  db: Db;
  phone: Phone;
  uploads: Uploads;
  codes: Codes;
  sessions: Sessions;
  accounts: Accounts;
  identities: IdentityProviders;
  thirdAccounts: ThirdAccounts;
}

/** The stores over one database, for the server and for the operator's command alike. */
export function openHouse(
  settings: Settings,
  clock: Clock = systemClock,
  db: Db = openDatabase(join(settings.dataFolder, 'varnelo.db')),
): House {
  const uploads = new Uploads(db, clock, settings.dataFolder);
  const codes = new Codes(db, clock);
  const sessions = new Sessions(db, clock);
  const accounts = new Accounts(db, clock, codes, sessions, uploads);
  const identities = settings.simulatedIdentities ? new SimulatedIdentities(clock, settings.dataFolder) : {};
  return {
    settings,
    clock,
    db,
    phone: new Phone(clock),
    uploads,
    codes,
    sessions,
    accounts,
    identities,
    thirdAccounts: new ThirdAccounts(db, clock, accounts, codes, identities),
  };
}
