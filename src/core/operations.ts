/**
 * The operations that may be replaced while the page runs, by the host adapters or the acceptance suite.
 *
 * An owner adds its entry with `declare module '../core/operations' { interface Operations { … } }`, sets it on
 * `ops` when it is loaded, and calls it as `ops.name(…)` itself. A lower room reaches a higher one the same way.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by its owners
export interface Operations {}

export const ops = {} as Operations;
