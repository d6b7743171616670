/** Whose strategies the Square shows. */
export type SquareSource = 'official' | 'user'
