/*
 * Durations in milliseconds and an expiry check on the shared clock; ISO times in UTC sort
 * correctly as text.
 */
import { clock, nowISO } from '../../src/core/clock';

export const MINUTE = 60_000;
export const HOUR = 60 * MINUTE;
export const DAY = 24 * HOUR;

export const fromNow = (milliseconds: number): string => new Date(clock.now() + milliseconds).toISOString();

/**
 * Null never expires; the exact instant already counts as expired.
 */
export const hasExpired = ({ expiresAt }: { expiresAt: string | null }): boolean =>
  expiresAt !== null && expiresAt <= nowISO();
