/** The value of a computed member that every page must give itself. */
export function leftToPage(member: string): never {
  throw new Error(`The page lacks its computed \`${member}\``);
}
