// The one form in which the app names a player's account, such as "Steam:76561190000000001".

/**
 * The key of an account as the live recorder has it: "Steam|76561190000000001|0", or the id alone. Equals
 * the `key` of the same player in a replay.
 */
export function identityKey(primaryId: string): string {
  const id = primaryId.trim();
  const [platform, platformId] = id.split('|');
  if (platform && platformId) return accountKey(platform, platformId);
  if (/^7656119\d{10}$/.test(id)) return accountKey('Steam', id);
  if (/^[0-9a-f]{32}$/i.test(id)) return accountKey('Epic', id);
  return id;
}

function accountKey(platform: string, id: string): string {
  return platform.toLowerCase() === 'epic' ? `Epic:${id.toLowerCase()}` : `${platform}:${id}`;
}
