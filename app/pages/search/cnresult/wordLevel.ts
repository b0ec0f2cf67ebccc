/** Such as "N3"; empty for a word outside the levels. */
export const levelOf = ({ jlpt_level: level }: { jlpt_level: number }): string => (level ? `N${level}` : '');

export const levelColors: Readonly<Record<string, string>> = {
  N5: 'bg-green-50 text-green-600',
  N4: 'bg-yellow-50 text-yellow-700',
  N3: 'bg-blue-50 text-blue-600',
  N2: 'bg-purple-50 text-purple-600',
  N1: 'bg-pink-50 text-pink-600',
};
