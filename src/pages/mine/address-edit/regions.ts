import { areaList } from '@vant/area-data'

interface Region {
  /** Six digits. They start with the digits of the region around it. */
  value: string
  label: string
}

const listOf = (names: Record<string, string>): Region[] =>
  Object.entries(names)
    .map(([value, label]) => ({ value, label }))
    .sort((a, b) => a.value.localeCompare(b.value))

const provinces = listOf(areaList.province_list)
const cities = listOf(areaList.city_list)
const districts = listOf(areaList.county_list)

const within = (regions: Region[], code: string, digits: number) =>
  regions.filter(({ value }) => value.slice(0, digits) === code.slice(0, digits))

/**
 * Provinces, the cities of the chosen province, and the districts of the chosen city. Where nothing is chosen, the
 * first one counts.
 */
export function regionColumns([province, city]: readonly string[]): Region[][] {
  const pick = (regions: Region[], code?: string) => regions.find(({ value }) => value === code) ?? regions[0]
  const ownCities = within(cities, pick(provinces, province)?.value ?? '', 2)
  return [provinces, ownCities, within(districts, pick(ownCities, city)?.value ?? '', 4)]
}

/** The regions with these codes; undefined for an unknown one. */
export const findRegions = (codes: readonly string[]) =>
  regionColumns(codes).map((column, place) => column.find(({ value }) => value === codes[place]))
