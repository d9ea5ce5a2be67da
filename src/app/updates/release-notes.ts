// What is new in this version, for players.

export interface WhatsNewNotes {
  /** The version they tell of. */
  version: string;
  /** The day of its release, such as "30 December 2026". */
  date?: string;
  groups: { heading: string; items: string[] }[];
}

/** Shown only while its version runs: notes that nobody has renewed stay away. */
export const RELEASE_NOTES: WhatsNewNotes = {
  version: '1.0.0-beta.9',
  groups: [
    {
      heading: 'Improve',
      items: [
        'Coaching says what costs you goals, and Train has drills for it.',
        'Create a map builds a training map of your own, and Custom maps loads maps into the game.',
      ],
    },
    {
      heading: 'Review a match',
      items: ['Watch any moment in 3D, with the time that every car needs to reach the ball.'],
    },
    {
      heading: 'While you play',
      items: ["Record matches as they happen, so that one without a saved replay isn't lost."],
    },
  ],
};
