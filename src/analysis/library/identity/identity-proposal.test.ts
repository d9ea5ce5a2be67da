import { expect, it } from 'vitest';
import { type IdentityProposalInput, proposeIdentity } from './identity-proposal';

const RANKED = 11;
const PRIVATE = 6;
const RIN = { key: 'Epic:rin', name: 'Rin' };
const SOL = { key: 'Steam:sol', name: 'Sol' };

function replays(
  count: number,
  players = [SOL, RIN],
  playlistId = RANKED,
  recorderKey: string | null = null,
) {
  return Array.from({ length: count }, () => ({ playlistId, recorderKey, players }));
}
function recorded(count: number, localPrimaryId = 'Epic|RIN|0', playlistId = RANKED) {
  const match = { playlistId, localPrimaryId, players: [{ name: 'Rin', primaryId: 'Epic|rin|0' }] };
  return Array.from({ length: count }, () => match);
}

it.each<[string, Partial<IdentityProposalInput>, ReturnType<typeof proposeIdentity>]>([
  [
    'the account recorded here, though another one fills the replays',
    { recorded: recorded(3), replays: replays(9, [SOL]) },
    { ...RIN, games: 3 },
  ],
  [
    'the first account of the replays when too few matches were recorded',
    { recorded: recorded(2), replays: replays(5) },
    { ...SOL, games: 5 },
  ],
  ['no account of too few replays', { replays: replays(4) }, null],
  [
    'no account of private matches',
    { recorded: recorded(9, 'a', PRIVATE), replays: replays(9, [SOL], PRIVATE) },
    null,
  ],
  ['nobody while all replays have their recorder', { replays: replays(9, [SOL], RANKED, 'Epic:lee') }, null],
  ['nobody once it knows the player', { me: ['EPIC:RIN'], recorded: recorded(9), replays: replays(9) }, null],
  [
    'another account of a known player, whose replays it is missing from',
    { me: ['Epic:lee'], replays: replays(5, [SOL]) },
    { ...SOL, games: 5 },
  ],
  ['the next account after a no', { declined: ['STEAM:SOL'], replays: replays(5) }, { ...RIN, games: 5 }],
  [
    'an account under its last name',
    { replays: [...replays(4, [SOL]), ...replays(1, [{ key: 'steam:SOL', name: 'Solveig' }])] },
    { key: 'Steam:sol', name: 'Solveig', games: 5 },
  ],
])('proposes %s', (_, input, proposal) => {
  expect(proposeIdentity({ me: [], declined: [], recorded: [], replays: [], ...input })).toEqual(proposal);
});
