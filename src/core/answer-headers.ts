/** What every answer of the league's service tells beside its body, which stays the same text while nothing changes. */
export const TIME_HEADER = 'X-Vq-Time';
/** The state of the data that the answer comes from. A device sends the latest that it has heard of. */
export const STATE_HEADER = 'X-Vq-State';
/** Set when the data have never been in the state that the device has heard of: an older copy was put back. */
export const PUT_BACK_HEADER = 'X-Vq-Put-Back';
/** Sent with every change: its place in the order in which the device makes them. Copies of one request share it. */
export const ORDER_HEADER = 'X-Vq-Order';
