"""Puts Onest's Latin and Cyrillic letters into one file. The package has them in two, and only one of these can be asked
for the space: browsers then set each Russian word, and each gap, as a text of its own, which takes several times as long.
Run it after an update of the package:

    python3 -m venv .cache/onest && .cache/onest/bin/pip install fonttools==4.* brotli
    .cache/onest/bin/python tools/onest/join_files.py
"""

from copy import deepcopy

from fontTools.subset import Options, Subsetter
from fontTools.ttLib import TTFont
from fontTools.ttLib.tables import otTables
from fontTools.varLib import builder
from fontTools.varLib.varStore import OnlineVarStoreBuilder

FILES = "node_modules/@fontsource-variable/onest/files/onest-{}-wght-normal.woff2"
ACCENT = 0x301
VARIATION_INDEX = 0x8000
MARK_FILTER = 0x10

font, added = TTFont(FILES.format("latin")), TTFont(FILES.format("cyrillic"))
known = set(font.getBestCmap())

# What both have would be kerned twice. The accent stays: only here it is told where it stands on Cyrillic letters.
subsetter = Subsetter(Options(layout_features=["*"], glyph_names=True, hinting=True, name_IDs=["*"], drop_tables=[]))
subsetter.populate(unicodes=[each for each in added.getBestCmap() if each not in known or each == ACCENT])
subsetter.subset(added)

# The letters.
new = [each for each in added.getGlyphOrder() if each not in font["glyf"].glyphs]
order = font.getGlyphOrder() + new
for name in new:
    font["glyf"].glyphs[name] = added["glyf"][name]
    font["hmtx"].metrics[name] = added["hmtx"].metrics[name]
    font["gvar"].variations[name] = added["gvar"].variations.get(name, [])
font.setGlyphOrder(order)
font["glyf"].setGlyphOrder(order)
for table in font["cmap"].tables:
    if table.isUnicode():
        table.cmap.update({code: name for code, name in added.getBestCmap().items() if code not in known})

# What their kerning and accents refer to.
ours, theirs = font["GDEF"].table, added["GDEF"].table
ours.GlyphClassDef.classDefs.update(theirs.GlyphClassDef.classDefs)


def regions(table):
    axes = [region.VarRegionAxis for region in table.VarStore.VarRegionList.Region]
    return [[(each.StartCoord, each.PeakCoord, each.EndCoord) for each in region] for region in axes]


assert regions(ours) == regions(theirs), "The weights are no longer drawn alike"
variations_before = len(ours.VarStore.VarData)
ours.VarStore.VarData += theirs.VarStore.VarData
ours.VarStore.VarDataCount = len(ours.VarStore.VarData)
marks_before = len(ours.MarkGlyphSetsDef.Coverage)
ours.MarkGlyphSetsDef.Coverage += theirs.MarkGlyphSetsDef.Coverage
ours.MarkGlyphSetsDef.MarkSetCount = len(ours.MarkGlyphSetsDef.Coverage)

# The kerning and the accents.
seen = set()


def refer(thing):
    """Lets all variations below this one point to where they are now."""
    if id(thing) in seen:
        return
    seen.add(id(thing))
    if isinstance(thing, otTables.Device):
        if thing.DeltaFormat == VARIATION_INDEX:
            thing.StartSize += variations_before
    elif isinstance(thing, list):
        for each in thing:
            refer(each)
    elif isinstance(thing, otTables.BaseTable) or type(thing).__name__ == "ValueRecord":
        if isinstance(thing, otTables.BaseTable):
            thing.ensureDecompiled()
        for each in list(vars(thing).values()):
            refer(each)


ours, theirs = font["GPOS"].table, added["GPOS"].table
lookups_before = len(ours.LookupList.Lookup)
for lookup in theirs.LookupList.Lookup:
    refer(lookup)
    if lookup.LookupFlag & MARK_FILTER:
        lookup.MarkFilteringSet += marks_before
ours.LookupList.Lookup += theirs.LookupList.Lookup
ours.LookupList.LookupCount = len(ours.LookupList.Lookup)
features = {each.FeatureTag: each.Feature for each in ours.FeatureList.FeatureRecord}
for record in theirs.FeatureList.FeatureRecord:
    feature = features[record.FeatureTag]
    feature.LookupListIndex += [lookups_before + each for each in record.Feature.LookupListIndex]
    feature.LookupListIndex.sort()
    feature.LookupCount = len(feature.LookupListIndex)

# How the widths change with the weight: phantom points tell, the last four of each letter.
store = OnlineVarStoreBuilder([each.axisTag for each in font["fvar"].axes])
widths = []
for name in order:
    points, control = font["glyf"]._getCoordinatesAndControls(name, font["hmtx"].metrics)
    supports, changes = [], []
    for variation in deepcopy(font["gvar"].variations.get(name, [])):
        if None in variation.coordinates:
            variation.calcInferredDeltas(points, control.endPts)
        left, right = variation.coordinates[-4], variation.coordinates[-3]
        supports.append(variation.axes)
        changes.append(round(right[0]) - round(left[0]))
    store.setSupports([{}, *supports])
    widths.append(store.storeDeltas(changes) if any(changes) else otTables.NO_VARIATION_INDEX)
table = font["HVAR"].table
table.VarStore = store.finish()
moved = table.VarStore.optimize()
table.AdvWidthMap = builder.buildVarIdxMap([moved.get(each, each) for each in widths], order)
table.LsbMap = table.RsbMap = None

font["OS/2"].recalcUnicodeRanges(font)
font.flavor = "woff2"
font.save("src/app/theme/onest.woff2")
