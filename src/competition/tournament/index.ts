/** The pages of tournaments. */
import { styleSheet } from '../../core/styles';
import '../../domain/tournaments';
import { hubPlaces } from '../leagues/league-play';
import { v47TournamentCard } from './cards';
import bracketCss from './event/bracket.css?inline';
import './controls';
import './older/controls';
import css from './tournament.css?inline';

export { watchBracketRoom } from './event/bracket-viewer';

styleSheet('vq-tournament-style', 'screens', css);
styleSheet('vq-bracket-style', 'screens', bracketCss);

// Importing this module is what fills the place: the line runs once, as a side effect, so whatever
// draws the card earlier finds what the place held before.
hubPlaces.activeTournamentCard = v47TournamentCard;
