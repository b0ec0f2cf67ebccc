/** What a listening drill is made of: whole recordings, eight to ten minutes of them. */
export const listeningDrill = { fewestTracks: 2, shortestMs: 480_000, longestMs: 600_000 } as const;
