// What the stream tells about the place of a new actor: class (with all that extend it), then the content.
export const SPAWNS = `
Engine.Actor location
Engine.ZoneInfo none
TAGame.BreakOutActor_Platform_TA none
TAGame.CrowdActor_TA none
TAGame.CrowdManager_TA none
TAGame.HauntedBallTrapTrigger_TA none
TAGame.InMapScoreboard_TA none
TAGame.KeepUpIndicator_TA location+rotation
TAGame.PlayerStart_Platform_TA none
TAGame.RBActor_TA location+rotation
TAGame.VehiclePickup_Boost_TA none
`;
