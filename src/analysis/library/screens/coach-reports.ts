// What the coach makes of the player's matches.
import { inOwnTurn } from '../../../shared/in-turns';
import { isCardAnalysis } from '../../coaching/card/card-games';
import { type PlayerCard, playerCard } from '../../coaching/card/player-card';
import { type InsightReport, insightReport } from '../../coaching/insights/insight-report';
import { rankWeaknesses, type WeaknessReport } from '../../coaching/training/weaknesses';
import { type AccountabilitySummary, accountabilitySummary } from '../../reports/accountability-summary';
import { filterMatches, type MatchFilter } from '../../reports/match-filter';
import type { Rank } from '../../stats/ranks';
import type { AnalysedGames } from '../analysed-games';
import type { Identities } from '../identity/identities';
import type { MatchSources } from '../sources/match-sources';
import type { KeptAnswers } from './kept-answers';
import { gamesByMode, type RankReports } from './rank-reports';

export class CoachReports {
  constructor(
    private readonly games: AnalysedGames,
    private readonly identities: Identities,
    private readonly sources: MatchSources,
    private readonly ranks: RankReports,
    private readonly answers: KeptAnswers,
  ) {}

  /** `rank` is the player's pick for this one look. */
  async getInsightReport(
    filter: MatchFilter,
    { rank, lossSpecific = false }: { rank?: Rank; lossSpecific?: boolean } = {},
  ): Promise<InsightReport> {
    const games = filterMatches(this.games.all(), filter);
    const [mainMode] = gamesByMode(games).sort((a, b) => b.games - a.games);
    const rankBase = mainMode && (await this.ranks.getRankBase(mainMode.teamSize, rank));
    const allResults = await inOwnTurn(() => this.sources.resultGames(filter));
    const resultGames = allResults.filter(({ meta }) => meta.result !== 'unknown');
    const question = `insights ${JSON.stringify([rank, lossSpecific, rankBase])}`;
    const report = await this.answers.about([...games, ...resultGames], question, () =>
      insightReport(games, { rank, rankBase, lossSpecific, resultGames }),
    );
    return structuredClone(report);
  }

  async getPlayerCard(filter: MatchFilter): Promise<PlayerCard> {
    const standing = this.games.all().filter(game => isCardAnalysis(game) && game.meta.mePlayer !== null);
    const countable = new Set(standing);
    const graded = filterMatches(this.games.all(), filter).filter(game => countable.has(game));
    const modes = new Set(graded.map(({ meta }) => meta.teamSize));
    const { from, to, lastN, ...kind } = filter;
    const isGraded = new Set(graded);
    const older = filterMatches(standing, kind).filter(
      game => !isGraded.has(game) && modes.has(game.meta.teamSize),
    );
    const myKeys = new Set(this.identities.myIdentities());
    const card = await this.answers.about([...graded, ...older], `card of ${graded.length}`, () =>
      playerCard({ graded, older, standing, myKeys }),
    );
    return structuredClone(card);
  }

  /** With how many games lack a replay, and so can't be judged. */
  async getAccountability(filter: MatchFilter): Promise<AccountabilitySummary & { noReplayGames: number }> {
    const games = filterMatches(this.games.all(), filter);
    const allResults = await inOwnTurn(() => this.sources.resultGames(filter));
    const known = games.filter(({ meta }) => meta.mePlayer !== null);
    const summary = await this.answers.about(games, 'accountability', () =>
      accountabilitySummary(games, new Set(this.identities.myIdentities())),
    );
    return { ...summary, noReplayGames: Math.max(0, allResults.length - known.length) };
  }

  getWeaknesses(filter: MatchFilter): Promise<WeaknessReport> {
    const games = filterMatches(this.games.all(), filter);
    return this.answers.about(games, 'weaknesses', () => rankWeaknesses(games));
  }
}
