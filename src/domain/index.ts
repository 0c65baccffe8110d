/** The rules take their places, and their modules stand under `Vq`. */
import './games/module';
import './sides/modules';
import './match/module';
import './match/start/start';
import './player-figures';
import './nights/start-gate';
import './nights/start-night';
import './tournaments';
