// Which accounts are the player's: the ones to choose from, and the question "is this you?".
import {
  type IdentityOption,
  type IdentityPrompt,
  identityOptions,
  identityPrompt,
} from '../views/identities';
import type { AnalysisService } from './analysis-service';

export function identities({ library }: AnalysisService): IdentityOption[] {
  return identityOptions(library.identities.getIdentities());
}

export function setIdentities(service: AnalysisService, keys: readonly string[]): void {
  service.library.identities.setMyIdentities([...new Set(keys)]);
  service.changed();
}

/** Null when there is no account to ask about. */
export function identityProposal({ library }: AnalysisService): IdentityPrompt | null {
  const proposal = library.getIdentityProposal();
  return proposal && identityPrompt(proposal);
}

export function answerIdentity(service: AnalysisService, key: string, isMine: boolean): void {
  service.library.identities.answerIdentity(key, isMine);
  service.changed();
}
