/** What every answer of the league's service tells beside its body, which stays the same text while nothing changes. */
export const TIME_HEADER = 'X-Vq-Time';
