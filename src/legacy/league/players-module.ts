/** `Vq.Players`. Like every module over the host adapter, it refuses to read a document that was never loaded. */
import { isRecord } from '../../core/json';
import { Vq } from '../../core/root';
import { Players } from '../../domain/players/module';
import { Legacy } from '../legacy-module';

const hosted =
  <Given extends unknown[], Answer>(read: (...given: Given) => Answer) =>
  (...given: Given): Answer => {
    Legacy.host();
    return read(...given);
  };

Vq.define('Players', {
  owner: 'state.players',
  all: hosted(Players.all),
  byId: hosted(Players.byId),
  resolve: hosted(Players.resolve),
  normalized: (player: unknown) => (isRecord(player) ? Players.normalized : hosted(Players.normalized))(player),
  search: hosted(Players.search),
  displayName: hosted(Players.displayName),
});
