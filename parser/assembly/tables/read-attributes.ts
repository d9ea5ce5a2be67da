// The attributes that the analysis reads, with the field in which it expects the value: Int|Byte is either.
// The updates of all others are decoded and left out.
export const READ_ATTRIBUTES = `
Engine.Pawn:PlayerReplicationInfo ActiveActor
Engine.PlayerReplicationInfo:PlayerName String
Engine.PlayerReplicationInfo:Team ActiveActor
Engine.PlayerReplicationInfo:UniqueId UniqueId
Engine.PlayerReplicationInfo:bBot Boolean
ProjectX.GRI_X:ReplicatedGamePlaylist Int
TAGame.Ball_TA:HitTeamNum Byte
TAGame.CameraSettingsActor_TA:PRI ActiveActor
TAGame.CameraSettingsActor_TA:ProfileSettings CamSettings
TAGame.CameraSettingsActor_TA:bUsingSecondaryCamera Boolean
TAGame.CarComponent_Boost_TA:ReplicatedBoost ReplicatedBoost
TAGame.CarComponent_Boost_TA:ReplicatedBoostAmount Byte
TAGame.CarComponent_Dodge_TA:DodgeTorque Location
TAGame.CarComponent_DoubleJump_TA:DoubleJumpImpulse Location
TAGame.CarComponent_TA:ReplicatedActive Byte
TAGame.CarComponent_TA:Vehicle ActiveActor
TAGame.Car_TA:DodgesRefreshedCounter Int
TAGame.Car_TA:ReplicatedDemolish Demolish
TAGame.Car_TA:ReplicatedDemolishExtended DemolishExtended
TAGame.Car_TA:ReplicatedDemolishGoalExplosion DemolishFx
TAGame.Car_TA:TeamPaint TeamPaint
TAGame.GameEvent_Soccar_TA:ReplicatedScoredOnTeam Byte
TAGame.GameEvent_Soccar_TA:SecondsRemaining Int
TAGame.GameEvent_Soccar_TA:bBallHasBeenHit Boolean
TAGame.GameEvent_Soccar_TA:bOverTime Boolean
TAGame.GameEvent_TA:MatchStartEpoch Int64
TAGame.GameEvent_TA:ReplicatedGameStateTimeRemaining Int
TAGame.GameEvent_TA:ReplicatedStateName Int
TAGame.PRI_TA:BallTouches Int|Byte
TAGame.PRI_TA:ClientLoadouts TeamLoadout
TAGame.PRI_TA:MatchAssists Int
TAGame.PRI_TA:MatchDemolishes Int
TAGame.PRI_TA:MatchGoals Int
TAGame.PRI_TA:MatchSaves Int
TAGame.PRI_TA:MatchScore Int
TAGame.PRI_TA:MatchShots Int
TAGame.PRI_TA:MatchTimesDemolished Int|Byte
TAGame.PRI_TA:SteeringSensitivity Float
TAGame.RBActor_TA:ReplicatedRBState RigidBody
TAGame.VehiclePickup_TA:NewReplicatedPickupData PickupNew
TAGame.VehiclePickup_TA:ReplicatedPickupData Pickup
TAGame.Vehicle_TA:ReplicatedSteer Byte
TAGame.Vehicle_TA:ReplicatedThrottle Byte
TAGame.Vehicle_TA:bReplicatedHandbrake Boolean
`;
