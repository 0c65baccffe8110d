/** The matches of staged events in the scorer. */
import './opening';
import './results';
