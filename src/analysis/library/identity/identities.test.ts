import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { madeFolder } from '../../../shared/made-folder';
import { AnalysedGames } from '../analysed-games';
import { CoachSettings } from '../settings/coach-settings';
import { Identities } from './identities';

it('knows the accounts of the player from the first time that the settings could be read', () => {
  const file = join(madeFolder(), 'settings.json');
  const identities = new Identities(new AnalysedGames(), new CoachSettings(file));
  // Like a file that another program holds, a folder is there but can't be read.
  mkdirSync(file);
  expect([identities.areKnown(), identities.myIdentities()]).toEqual([false, []]);

  renameSync(file, `${file}.away`);
  writeFileSync(file, '{"myIdentities": ["Steam:1"]}');
  expect([identities.areKnown(), identities.myIdentities()]).toEqual([true, ['Steam:1']]);

  renameSync(file, `${file}.too`);
  mkdirSync(file);
  expect(identities.myIdentities()).toEqual(['Steam:1']);
});
