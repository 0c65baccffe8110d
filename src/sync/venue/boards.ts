/** The organisation's boards, and which device stands at which. */
import type { JsonRecord } from '../../core/json';
import { path } from '../../core/paths';
import type { Id } from '../../data/records';
import { deviceOnline } from '../../device/connectivity';
import { vqBoardCount } from '../../domain/nights/scheduling';
import type { Assignment, Board } from '../backend/answers';
import { failure } from '../backend/failure';
import { registerDevice, send } from '../backend/request';
import { apiReady, m31BoardSession } from '../backend/session';
import { repaint } from '../memory';
import { runtime } from '../runtime';
import { assignmentOf, deviceId, ownAssignment, venueRemote } from '../side';
import { pullVenueState } from './state';

/** Changes something on the service, and fetches the venue as it is afterwards. */
export async function changeVenue<Answer = JsonRecord>(method: string, tail: string, body: object): Promise<Answer> {
  const answer = await send<Answer>(method, tail, body);
  // The pull waits for the answer, so it fetches a venue that already has the change. If the pull
  // fails, the call rejects although the service has accepted the change.
  await pullVenueState();
  return answer;
}

export async function createBoard(label: string): Promise<Board> {
  // The new board goes behind the ones held: with three boards it gets 4. Inactive boards count
  // too.
  const body = { label, status: 'active', sortOrder: venueRemote().boards.length + 1 };
  const { board } = await changeVenue<{ board: Board }>('POST', 'boards', body);
  repaint();
  return board;
}

export async function renameBoard(id: Id, label: string, revision?: number): Promise<Board> {
  const held = venueRemote().boards.find(board => board.id === id);
  // Status and order travel with the new label, so the values held are sent back as they were. A
  // board that is not held goes out as active with order 0.
  const body = {
    label,
    status: held?.status || 'active',
    sortOrder: held?.sortOrder ?? 0,
    expectedRevision: revision ?? held?.revision,
  };
  return (await changeVenue<{ board: Board }>('PATCH', path`boards/${id}`, body)).board;
}

export async function assignDevice(
  id: Id,
  mode: string,
  boardId?: Id | null,
  revision?: number | null,
): Promise<Assignment> {
  // The caller's revision wins over that of the assignment held here; null says that neither is
  // known.
  const expectedRevision = revision ?? assignmentOf(id)?.revision ?? null;
  const body = { mode, boardId: mode === 'board' ? boardId : null, expectedRevision };
  return (await changeVenue<{ assignment: Assignment }>('PUT', path`devices/${id}/assignment`, body)).assignment;
}

export const registerNightDevice = (night: Id, device: Id, registered: boolean, expectedAssignmentRevision?: number) =>
  changeVenue('PUT', path`league-nights/${night}/devices/${device}`, { registered, expectedAssignmentRevision });

export async function setCurrentDeviceMode(mode: string, boardId?: Id | null): Promise<Assignment> {
  if (m31BoardSession() || mode === 'board') throw new Error('Use the host QR code to connect a scoring tablet.');
  if (!apiReady()) throw failure('Sign in and choose an organization before assigning a shared board.', 'signed_out');
  if (!deviceOnline())
    throw failure('Connect to save a shared board assignment. Your current score is safe.', 'offline');
  // Past this check the mode can only be 'host', so a device never gives itself a board by this
  // way.
  if (mode !== 'host') throw new Error('Choose Host or a board.');
  const device = deviceId() ?? (await registerDevice())?.id;
  if (!device) throw new Error('This device could not be registered. Try again when connected.');
  return assignDevice(device, mode, boardId);
}

/** A signed-in device without a role becomes a host, unless it is scoring. */
export async function ensureCurrentDeviceAssignment(): Promise<Assignment | null> {
  const device = deviceId();
  if (!device || !apiReady()) return null;
  const scoring = venueRemote().matches.some(
    match => match.status === 'in_progress' && match.scoringOwnerDeviceId === device,
  );
  // A role that exists is returned without a request. A board session or a running match of this
  // device yields null and leaves the service untouched.
  return ownAssignment() ?? (m31BoardSession() || scoring ? null : assignDevice(device, 'host'));
}

const DEFAULT_BOARDS = 2;
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

function freeLabels(boards: Board[], count: number): string[] {
  // As many names as there are boards held and wanted together, so enough stay free even if each
  // board held takes one. With 'Board A' and 'Board C' held and two wanted, A to D are tried and B
  // and D come back. After Z the number follows, as in 'Board 27'.
  const labels = Array.from({ length: boards.length + count }, (_, index) => `Board ${LETTERS[index] ?? index + 1}`);
  return labels.filter(label => !boards.some(board => board.label === label)).slice(0, count);
}

export async function ensureDefaultBoards(): Promise<Board[]> {
  const { boards } = venueRemote();
  if (!deviceId()) return boards;
  const asked = runtime().eventBoardCount?.();
  const missing = vqBoardCount(asked ?? DEFAULT_BOARDS) - boards.filter(board => board.status === 'active').length;
  // Without a number asked for, the default applies only to a venue that has no boards at all;
  // even an inactive one stops it.
  if (missing <= 0 || (!asked && boards.length)) return boards;
  if (ownAssignment()?.mode !== 'host') return [];
  // The leading 0 keeps an empty list from giving -Infinity, and an unreadable order counts as 0.
  // With orders 1 and 5 the new boards get 6 and 7.
  const last = Math.max(0, ...boards.map(board => Number(board.sortOrder) || 0));
  for (const [index, label] of freeLabels(boards, missing).entries()) {
    // Sent one after the other and without a pull for each; the single pull below fetches them
    // all. If one fails, those before it stay created.
    await send('POST', 'boards', { label, status: 'active', sortOrder: last + index + 1 });
  }
  return (await pullVenueState()).boards;
}
