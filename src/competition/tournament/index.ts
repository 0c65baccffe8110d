/** The pages of tournaments. */
import { styleSheet } from '../../core/styles';
import '../../domain/tournaments';
import { hubPlaces } from '../leagues/league-play';
import bracketCss from './bracket.css?inline';
import { v47TournamentCard } from './cards';
import './controls';
import './older-controls';
import css from './tournament.css?inline';

export { watchBracketRoom } from './bracket-viewer';

styleSheet('vq-tournament-style', 'screens', css);
styleSheet('vq-bracket-style', 'screens', bracketCss);

hubPlaces.activeTournamentCard = v47TournamentCard;
