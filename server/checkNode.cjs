// Ends with a clear message if this Node is too old for the app. Written so that every old Node understands it.
var supported = process.env.npm_package_engines_node
var current = process.versions.node.split('.')
var isSupported = supported.split('||').some(function (range) {
  var required = range.match(/\d+/g)
  var isNewer = current[0] - required[0] > 0
  return isNewer ? range.indexOf('>=') >= 0 : current[0] === required[0] && current[1] - required[1] >= 0
})
if (!isSupported) {
  console.error('Velmor needs Node ' + supported + '. This is Node ' + process.versions.node + '.')
  process.exit(1)
}
