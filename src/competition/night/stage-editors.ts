/** The dialogs in which an unstarted stage is changed. The night's screens open them through `ops`. */
import type { NightRecord } from '../../data/records';

declare module '../../core/operations' {
  interface Operations {
    /** Opens the editor of a stage's game, rules and players, or tells why not. */
    stageEditorModal(night: NightRecord, number: number): void;
    /** Appends a stage and opens its editor. */
    addNightStage(night: NightRecord): void;
    /** Opens the Singles / Teams dialog of a stage, or tells why not. */
    vq116TeamStageEditor(night: NightRecord, number: number): void;
  }
}
