/** Such as "N3"; empty for a word outside the levels. */
export const levelOf = ({ jlpt_level: level }: { jlpt_level: number }): string => (level ? `N${level}` : '');

export const levelColors: Readonly<Record<string, string>> = {
  N5: 'bg-brand-50 text-brand-700',
  N4: 'bg-yellow-50 text-yellow-700',
  N3: 'bg-blue-50 text-blue-700',
  N2: 'bg-purple-50 text-purple-700',
  N1: 'bg-pink-50 text-pink-700',
};
