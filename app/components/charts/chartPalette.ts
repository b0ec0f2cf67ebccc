const chartPalette = ['#1BA874', '#2563EB', '#7C3AED', '#EA580C', '#0891B2', '#DB2777'] as const;

/** After the last colour the first comes again. */
export const chartColor = (index: number): string => chartPalette[index % chartPalette.length]!;
