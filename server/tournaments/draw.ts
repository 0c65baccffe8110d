/** The draw is the tournament's seed order, revealed place by place. */
import { listOf } from '../../src/core/json';
import type { HostedEvent } from '../store/records';

export const isDrawn = ({ revealed, tournament }: HostedEvent): boolean =>
  revealed >= listOf(tournament.seedOrder).length;

export const isBeingPlayed = (event: HostedEvent): boolean => event.status === 'open' && isDrawn(event);
