/** One opening of the account dialog: what it was opened for, and the ways by which its views lead back to the start. */
export interface Visit {
  intent: string;
  open(mode?: string, email?: string): void;
  forgot(email: string): void;
}

/** How a view that was reached from My account returns there. */
export interface WayBack {
  /** Inside an action: loads My account anew, and says the message there. */
  reload(message?: string): Promise<void>;
  /** The same after a change, of which the page is told too. */
  reloadChanged(message?: string): Promise<void>;
  /** Opens the account dialog afresh. */
  reopen(): void;
}
