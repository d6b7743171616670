import { areaList } from '@vant/area-data'

interface Region {
  /** Six digits, which begin as those of the region around it do. */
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

/** Provinces, the cities of the chosen one, and the districts of the chosen city; the first where none is. */
export function regionColumns([province, city]: readonly string[]): Region[][] {
  const pick = (regions: Region[], code?: string) => regions.find(({ value }) => value === code) ?? regions[0]
  const ownCities = within(cities, pick(provinces, province)?.value ?? '', 2)
  return [provinces, ownCities, within(districts, pick(ownCities, city)?.value ?? '', 4)]
}

/** The regions of these codes, as far as there are any. */
export const findRegions = (codes: readonly string[]) =>
  regionColumns(codes).map((column, place) => column.find(({ value }) => value === codes[place]))
