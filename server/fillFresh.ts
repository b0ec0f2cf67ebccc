import { renameSync, rmSync } from 'node:fs';
import { takeDictionary } from './content';
import { openDatabase } from './database/database';
import { FRESH_DATABASE } from './database/freshDatabase';
import { Dictionary } from './dictionary/dictionary';

/** Run by the build, while the app is being built. */
const unfinished = `${FRESH_DATABASE}.new`;
rmSync(unfinished, { force: true });
const db = openDatabase(unfinished);
takeDictionary(new Dictionary(db));
db.close();
renameSync(unfinished, FRESH_DATABASE);
