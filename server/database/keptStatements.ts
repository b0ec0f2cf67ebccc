import Database from 'better-sqlite3';

/** How a statement gives its rows: as records, by their first column, or as lists. */
type Shape = 'records' | 'pluck' | 'raw';

/**
 * Compiles each text of SQL once, so that a store can prepare a statement where it uses it: compiling takes longer than most queries.
 * As statements are shared, `pluck` and `raw` answer another one and leave their own as it is.
 */
export class DatabaseWithKeptStatements extends Database {
  readonly #kept: Record<Shape, Map<string, Database.Statement>> = {
    records: new Map(),
    pluck: new Map(),
    raw: new Map(),
  };

  override prepare = ((sql: string) => this.#statement(sql, 'records')) as Database.Database['prepare'];

  #statement(sql: string, shape: Shape): Database.Statement {
    const kept = this.#kept[shape].get(sql);
    if (kept) return kept;
    const statement = super.prepare(sql);
    if (shape !== 'records') statement[shape]();
    statement.pluck = () => this.#statement(sql, 'pluck');
    statement.raw = () => this.#statement(sql, 'raw');
    this.#kept[shape].set(sql, statement);
    return statement;
  }
}
