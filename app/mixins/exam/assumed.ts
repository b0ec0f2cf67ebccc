/**
 * Stands in a mixin's `mixins` for another mixin that its page has anyway. It brings the other's types and nothing else: named there
 * itself, the other would hear every page event twice, and its defaults would take the place of what was overridden.
 */
export const assumed = <Mixin>(): Mixin => ({}) as Mixin;
