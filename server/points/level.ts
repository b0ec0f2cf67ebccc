/** The points, ever earned, from which each level begins. A day of full study brings 25. */
const LEVEL_STARTS = [0, 50, 150, 300, 600, 1000, 1600, 2500, 3600, 5000];

/** 1 to 10. */
export const levelOf = (earned: number): number => LEVEL_STARTS.findLastIndex((start) => earned >= start) + 1;
